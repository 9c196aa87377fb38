#include "model/editing/typing.h"

#include "model/contents/arrangement.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/text/numbers.h"

namespace {

bool IsWhollyInSight(const CInst& inst)
{
    const std::optional<RectF> pixels = FindInWindow(inst, ToRectF(inst.GetRect(1).Moved(-inst.GetPos())));
    return pixels && OnStage(inst, EditorArea(*pixels)) == EditorArea(*pixels);
}

} // namespace

void Typing::Open(TextEdit edit, std::optional<TextPage> page)
{
    if (IsOpen() || !m_owner.IsLive() || edit.area.IsEmpty())
        return;
    EndInPlaceEdit(); // so that its edit is over before this one starts
    edit.changed = [this, ownersPart = std::move(edit.changed)](const std::string& text) {
        BeginEdit();
        m_owner.GetSynth().CountEdit();
        if (ownersPart)
            ownersPart(text);
    };
    edit.ended = [this, ownersPart = std::move(edit.ended)](EditEnd how) {
        if (how != EditEnd::Saved)
            m_editor.reset();
        BeginEdit();
        if (how == EditEnd::Cancelled && !m_edit->TakeBack())
            how = EditEnd::Elsewhere; // an end like any other
        if (ownersPart)
            ownersPart(how);
        m_edit.reset();
        StepOn(how);
    };
    m_editor = page ? OpenTextEditor(std::move(edit), std::move(*page)) : OpenEditBox(std::move(edit));
}

void Typing::End()
{
    if (m_editor && !m_owner.GetSynth().IsClosing())
        m_editor->End();
    m_editor.reset();
    m_edit.reset();
}

void Typing::Show(const std::string& text)
{
    if (m_editor)
        m_editor->SetText(text);
}

void Typing::BeginEdit()
{
    if (!m_edit && m_owner.IsLive())
        m_edit.emplace(m_owner);
}

void Typing::StepOn(EditEnd how) const
{
    if (how != EditEnd::Next && how != EditEnd::Previous)
        return;
    // Those out of sight are passed over, at worst all the way round to this one.
    const auto neighbour = how == EditEnd::Next ? GetNextByPosition : GetPrevByPosition;
    CInst* box = &m_owner;
    do
        box = neighbour(*m_owner.GetParent(), box, Among::EditBoxes);
    while (box && box != &m_owner && !IsWhollyInSight(*box));
    if (box)
        box->PropStartEdit();
}

Rect EditorArea(const RectF& pixels)
{
    const auto rounded = [](float edge) { return TruncateToInt(edge + 0.5); };
    return Rect::FromEdges(rounded(pixels.x), rounded(pixels.y), rounded(pixels.Right()), rounded(pixels.Bottom()))
        .Inflated(-1);
}

std::optional<RectF> FindInWindow(const CInst& inst, const RectF& field)
{
    const SchematicView* view = inst.GetSynth().GetView();
    return view ? view->BodyToWindow(inst, field) : std::nullopt;
}

Rect OnStage(const CInst& inst, const Rect& pixels)
{
    return pixels.Intersected(inst.GetSynth().GetView()->GetStage());
}
