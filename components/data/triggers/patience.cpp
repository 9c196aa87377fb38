#include "components/data/triggers/patience.h"

#include "model/editing/user_edit.h"
#include "platform/widgets/dialogs.h"

namespace {

constexpr std::chrono::seconds kPatience{5};

struct {
    uint64_t cause = 0;
    bool stops = false;
} latestAnswer;

} // namespace

bool Patience::IsOver()
{
    const uint64_t cause = Journey::current.GetCauseNumber();
    if (cause != latestAnswer.cause && Clock::now() - std::max(m_start, Journey::GetLastPause()) > kPatience) {
        const Journey::Pause pause;
        const bool stops =
            Ask(GetDialogParent(m_inst.GetSynth()),
                {.text = "A loop in this schematic is still at work. Stop it?", .answers = {"Stop", "Go On"}}) == 0;
        latestAnswer = {cause, stops};
    }
    return cause == latestAnswer.cause && latestAnswer.stops;
}
