#include "model/editing/user_edit.h"

#include "model/module/module.h"
#include "model/properties/property_rows.h"
#include "model/schematic_view.h"
#include "model/synth.h"

namespace {

struct EditUnderWay : SynthService {
    explicit EditUnderWay(CSynth&) {}
    WeakRef<CInst> subject;
};

CInst& SubjectOf(CInst& inst)
{
    for (const CInstCustom* module = inst.GetParent(); module; module = module->GetParent())
        if (CInst* owner = module->GetRowOwner())
            return *owner;
    return inst;
}

} // namespace

UserEdit::UserEdit(CInst& inst)
{
    WeakRef<CInst>& underWay = inst.GetSynth().Service<EditUnderWay>().subject;
    if (underWay)
        return;
    m_subject = underWay = &SubjectOf(inst);
    m_before = m_subject->PropGetValues();
    if (SchematicView* view = inst.GetSynth().GetView())
        view->OnEditStarted(*m_subject.Get());
}

UserEdit::~UserEdit()
{
    if (!m_subject)
        return;
    CSynth& synth = m_subject->GetSynth();
    synth.Service<EditUnderWay>().subject = nullptr;
    synth.Service<PropertyRows>().Refill(*m_subject.Get());
    if (SchematicView* view = synth.GetView())
        view->OnEditFinished(*m_subject.Get(), m_before);
}

bool UserEdit::TakeBack()
{
    const bool hasChanged = m_subject && m_subject->PropGetValues() != m_before;
    if (hasChanged)
        m_subject->PropSetValues(m_before);
    return hasChanged;
}

void NoteChangeWithoutUndo(const CInst& inst)
{
    CSynth& synth = inst.GetSynth();
    const CInst* outermost = &inst;
    while (outermost->GetParent())
        outermost = outermost->GetParent();
    if (outermost == &synth.Root() && synth.GetView() && !synth.Service<EditUnderWay>().subject)
        synth.GetView()->OnChangedWithoutUndo();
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
