#pragma once

#include "model/inst.h"

/// A component that passes things on unchanged: a module, a port, either end of a wireless link, a link in a View
/// chain. It only says which connector stands behind which, and every operation that routes.def marks as passing goes
/// through. It overrides those that it wants to see.
class CInstRelay : public CInst {
public:
    using CInst::CInst;

    void AnnounceAtFork(int id, CInstOutput& output) override;

// For routes.def: (a, b) becomes `a, b,`, and () nothing.
#define BEFORE_COMMA(...) __VA_ARGS__ __VA_OPT__(, )
#define IF_Passes(...) __VA_ARGS__
#define IF_Stops(...)

#define PULL(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    IF_##relays(Result operation(BEFORE_COMMA parameters int out) override;)
#define PUSH(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    IF_##relays(Result operation(BEFORE_COMMA parameters int in) override;)
#include "model/wiring/routes.def"

protected:
    /// The input that answers for an output, and the output that carries on what arrives at an input; null for none.
    virtual CInstInput* InputBehind(int out) = 0;
    virtual CInstOutput* OutputBehind(int in) = 0;
};
