#include "model/editing/user_edit.h"

#include "model/module/module.h"
#include "model/schematic_view.h"
#include "model/synth.h"

namespace {

CInst& SubjectOf(CInst& inst)
{
    for (const CInstCustom* module = inst.GetParent(); module; module = module->GetParent())
        if (CInst* owner = module->GetRowOwner())
            return *owner;
    return inst;
}

} // namespace

UserEdit::UserEdit(CInst& inst) : m_subject(&SubjectOf(inst)), m_before(m_subject->PropGetValues())
{
    if (SchematicView* view = inst.GetSynth().GetView())
        view->OnEditStarted(*m_subject.Get());
}

UserEdit::~UserEdit()
{
    if (SchematicView* view = m_subject ? m_subject->GetSynth().GetView() : nullptr)
        view->OnEditFinished(*m_subject.Get(), m_before);
}

Window* GetDialogParent(CSynth& synth)
{
    if (const auto* dialog = synth.FindService<OpenDialog>(); dialog && dialog->window)
        return dialog->window;
    return synth.GetView() ? &synth.GetView()->GetWindow() : nullptr;
}

void RedrawBody(const CInst& inst)
{
    if (&inst.GetSynth().GetCurrentModule() == inst.GetParent())
        inst.GetSynth().Redraw(inst);
}
