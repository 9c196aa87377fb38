#include "model/wiring/relay.h"

void CInstRelay::AnnounceAtFork(int id, CInstOutput& output)
{
    if (output.Links().size() > 1) // its other outputs have nothing to do with this one
        output.AnnounceTrigger(id);
}

#define PULL(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    IF_##relays(Result CInstRelay::operation(BEFORE_COMMA parameters int out) {                                        \
        CInstInput* behind = InputBehind(out);                                                                         \
        return behind ? behind->Entry arguments : std::type_identity_t<Result>();                                      \
    })
#define PUSH(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    IF_##relays(Result CInstRelay::operation(BEFORE_COMMA parameters int in) {                                         \
        CInstOutput* behind = OutputBehind(in);                                                                        \
        return behind ? behind->Entry arguments : std::type_identity_t<Result>();                                      \
    })
#include "model/wiring/routes.def"
