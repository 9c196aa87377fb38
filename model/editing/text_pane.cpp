#include "model/editing/text_pane.h"

#include "catalogue/palette.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/text/encoding.h"

#include <cmath>

namespace {

float LineHeight(float zoom)
{
    return std::max(std::trunc(2 * zoom + 0.5f), 1.0f);
}

/// In whole pixels, as the editor needs it.
Font PaneFont(float zoom)
{
    constexpr float kLineInEms = 1.133f;
    return {"Courier New", std::max(std::round(LineHeight(zoom) / kLineInEms), 1.0f)};
}

/// Each tab becomes the spaces up to the next stop. Moves the column on to the end of the text.
std::string WithoutTabs(std::string_view text, int& column)
{
    std::string spaced;
    for (const char byte : text) {
        const int width = byte == '\t' ? ColouredText::kTabColumns - column % ColouredText::kTabColumns : 1;
        spaced.append(width, byte == '\t' ? ' ' : byte);
        column += ContinuesCharacter(byte) ? 0 : width;
    }
    return spaced;
}

void DrawLine(Graphics& graphics, const std::vector<ColouredText::Run>& runs, const Font& font, const RectF& line)
{
    constexpr float kColumnInEms = 0.6f;
    const size_t mostBytes = 4 * (line.width / (kColumnInEms * font.size) + 1);
    for (int column = 0; const auto& [text, colour] : runs) {
        const float left = line.x + column * kColumnInEms * font.size;
        if (left > line.Right())
            break;
        graphics.DrawStringAt(WithoutTabs(CutBetweenCharacters(text, mostBytes), column), font, colour, {left, line.y});
    }
}

/// Says that there is more text that way: `direction` is -1 for above and 1 for below.
void DrawScrollMark(Graphics& graphics, float zoom, const RectF& pane, float direction)
{
    const float side = 0.625f * zoom, inset = 0.5f * zoom;
    const PointF tip{pane.Right() - inset - side / 2, pane.Centre().y + direction * (pane.height / 2 - inset)};
    const float base = tip.y - direction * side;
    const Path triangle = Path().LineTo(tip).LineTo({tip.x - side / 2, base}).LineTo({tip.x + side / 2, base}).Close();
    graphics.FillPath(palette::kGrey, triangle);
    graphics.DrawPath({.colour = palette::kGrey, .width = 0.2f * zoom, .join = LineJoin::Round}, triangle);
}

} // namespace

TextPane::TextPane(CInst& owner, Colouring colouring) : m_owner(owner), m_colouring(std::move(colouring)) {}

void TextPane::Draw(Graphics& graphics, float zoom, PointF at, const RectF& field, const std::string& text)
{
    const RectF pane = field.Moved(at).Scaled(zoom);
    if (m_typing.IsOpen() || !graphics.IsVisible(pane))
        return;
    if (!ReadAlike(text, m_drawn.GetText()))
        m_drawn = ColouredText(text, m_colouring);
    m_firstLine = std::min(m_firstLine, m_drawn.GetLineCount() - 1);

    const RectF page = pane.Inflated(-1); // where the editor has it
    const Graphics::SavedState saved(graphics);
    graphics.Clip(page);
    RectF place{page.x, page.y, page.width, LineHeight(zoom)};
    for (int line = m_firstLine; line < m_drawn.GetLineCount() && place.y < page.Bottom(); ++line) {
        if (graphics.IsVisible(place))
            DrawLine(graphics, m_drawn.GetRuns(line), PaneFont(zoom), place);
        place.y += place.height;
    }

    if (m_firstLine > 0)
        DrawScrollMark(graphics, zoom, pane, -1);
    if ((m_drawn.GetLineCount() - m_firstLine) * place.height > pane.height)
        DrawScrollMark(graphics, zoom, pane, 1);
}

void TextPane::Open(const RectF& field, const std::string& text, std::optional<Point> caret, Listener listener)
{
    const std::optional<RectF> pixels = FindInWindow(m_owner, field);
    if (!pixels)
        return;
    const auto ended = [this, ownersPart = std::move(listener.ended)](EditEnd) {
        if (ownersPart)
            ownersPart();
        RedrawBody(m_owner);
    };

    // Where the top or the left of the field is out of sight, the editor has the rest.
    const float zoom = pixels->width / field.width;
    const Rect whole = EditorArea(*pixels), area = OnStage(m_owner, whole);
    const Point hidden = area.TopLeft() - whole.TopLeft();
    const int hiddenLines = hidden.y / LineHeight(zoom);
    if (caret)
        caret = *caret + hidden - Point(0, hiddenLines * LineHeight(zoom));
    const auto scrolled = [=, this](int line) { m_firstLine = std::max(line - hiddenLines, 0); };

    m_typing.Open(
        {*GetDialogParent(m_owner.GetSynth()), area, {PaneFont(zoom)}, text, std::move(listener.changed), ended},
        TextPage{m_colouring, m_firstLine + hiddenLines, caret, scrolled});
    RedrawBody(m_owner); // its edge stays in sight around the editor
}
