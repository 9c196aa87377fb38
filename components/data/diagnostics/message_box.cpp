#include "components/data/diagnostics/message_box.h"

#include "model/editing/user_edit.h"
#include "model/wiring/journey.h"
#include "platform/scope.h"
#include "platform/widgets/dialogs.h"

namespace {

/// The first is the one that agrees.
StringArray AnswersOf(int type)
{
    enum { kOk, kOkCancel, kYesNo };
    switch (type) {
    case kOkCancel: return {"OK", "Cancel"};
    case kYesNo: return {"Yes", "No"};
    default: return {"OK"};
    }
}

} // namespace

void CInstMsgBox::L2R_Trigger(int id, int in)
{
    if (in != kOpen || m_isOpen) // timers go on while the box is open, and would pile up more of them
        return;
    Question question{.text = In(kMessage).GetString(NewTriggerId())};
    if (In(kTitle).IsLinked())
        question.caption = In(kTitle).GetString(NewTriggerId());
    const int icon = In(kIcon).GetInt(NewTriggerId());
    question.icon = icon > Question::None && icon <= Question::Stop ? Question::Icon(icon) : Question::None;
    question.answers = AnswersOf(In(kType).GetInt(NewTriggerId()));

    if (Window* parent = GetDialogParent(GetSynth())) {
        const ScopedValue open(m_isOpen, true);
        const Journey::Pause pause;
        m_agreed = Ask(parent, question) == 0;
    }
    Out(0).SendTrigger(id);
}
