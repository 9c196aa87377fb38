#include "model/editing/user_edit.h"

#include "model/module/module.h"
#include "model/properties/property_rows.h"
#include "model/schematic_view.h"
#include "model/synth.h"

namespace {

struct EditsUnderWay : SynthService {
    explicit EditsUnderWay(CSynth&) {}
    std::vector<WeakRef<CInst>> subjects;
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
    if (SchematicView* view = inst.GetSynth().GetView())
        m_step = view->StartHandWork();
    CInst& subject = SubjectOf(inst);
    auto& subjects = inst.GetSynth().Service<EditsUnderWay>().subjects;
    if (std::ranges::count(subjects, &subject, &WeakRef<CInst>::Get) > 0)
        return;
    m_subject = subjects.emplace_back(&subject);
    m_before = subject.PropGetValues();
}

UserEdit::~UserEdit()
{
    if (!m_subject)
        return;
    CSynth& synth = m_subject->GetSynth();
    std::erase(synth.Service<EditsUnderWay>().subjects, m_subject.Get());
    synth.Service<PropertyRows>().Refill(*m_subject.Get());
    if (SchematicView* view = synth.GetView())
        view->OnEditFinished(*m_subject.Get(), m_before, std::move(m_step));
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
    const bool isPart = std::ranges::any_of(synth.Service<EditsUnderWay>().subjects, &WeakRef<CInst>::Get);
    if (outermost == &synth.Root() && synth.GetView() && !isPart)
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
