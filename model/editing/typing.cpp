#include "model/editing/typing.h"

#include "model/module/arrangement.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/text/numbers.h"

void Typing::Open(TextEdit edit, std::optional<TextPage> page)
{
    if (IsOpen() || !m_owner.IsLive())
        return;
    EndInPlaceEdit(); // so that its edit is over before this one starts
    m_edit.emplace(m_owner);
    edit.ended = [this, ownersPart = std::move(edit.ended)](EditEnd how) {
        m_editor.reset();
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

void Typing::StepOn(EditEnd how) const
{
    if (how == EditEnd::Here)
        return;
    const auto neighbour = how == EditEnd::Next ? GetNextByPosition : GetPrevByPosition;
    if (CInst* box = neighbour(*m_owner.GetParent(), &m_owner, Among::EditBoxes))
        box->PropApply();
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
