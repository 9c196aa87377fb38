#include "editor/toolbox/toolbox.h"

#include "editor/canvas/drags.h"
#include "editor/editing/placing.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "platform/drawing/labels.h"

namespace {

constexpr int kMargin = 10, kFieldHeight = 30, kRowHeight = 58;
constexpr int kChipHeight = 21, kChipPadding = 5, kChipGap = 4;
constexpr Size kThumbnail{78, 50};
constexpr char kNothingFound[] = "Nothing found. Keys and displays are modules: copy one from File > Open an Example.";
const Font kChipFont{"Arial", 11.5f};

void DrawMagnifier(Graphics& graphics, PointF centre, Colour colour)
{
    const Pen pen{colour, 1.5f, DashStyle::Solid, LineCap::Round};
    graphics.DrawEllipse(pen, Around(centre - PointF{1, 1}, 4.2f));
    graphics.DrawLine(pen, centre + PointF{2.2f, 2.2f}, centre + PointF{5.5f, 5.5f});
}

std::string WordsThatFit(const std::string& text, const Font& font, SizeF box)
{
    const auto fits = [&](const std::string& words) {
        return MeasureString(words, font, {box.width, 0}).height <= box.height;
    };
    if (fits(text))
        return text;
    size_t end = 0;
    for (size_t next; (next = text.find(' ', end + 1)) != text.npos && fits(text.substr(0, next) + "...");)
        end = next;
    return text.substr(0, end) + "...";
}

} // namespace

Toolbox::Toolbox(EditorWnd& editor) : Pane(editor)
{
    SetQuery({});
}

// Where things are

Rect Toolbox::GetField() const
{
    return {GetBounds().x + kMargin, GetBounds().y + kMargin + 1, kWidth - 2 * kMargin, kFieldHeight};
}

Rect Toolbox::GetQueryLine() const
{
    const Rect field = GetField();
    return Rect::FromEdges(field.x + 28, field.y + 2, field.Right() - kMargin, field.Bottom() - 2);
}

std::vector<Rect> Toolbox::GetChips() const
{
    const Rect field = GetField();
    std::vector<Rect> chips;
    Point next{field.x, field.Bottom() + kMargin};
    for (const Shelf& shelf : m_query.empty() ? GetShelves() : std::span<const Shelf>()) {
        const int width = MeasureString(shelf.title, kChipFont).width + 2 * kChipPadding;
        if (next.x + width > field.Right())
            next = {field.x, next.y + kChipHeight + kChipGap};
        chips.push_back({next.x, next.y, width, kChipHeight});
        next.x += width + kChipGap;
    }
    return chips;
}

Rect Toolbox::GetRemark() const
{
    const Rect field = GetField();
    const float height =
        m_remark.empty() ? 0 : kMargin + MeasureString(m_remark, look::kFont, {float(field.width), 0}).height;
    return {field.x, field.Bottom(), field.width, int(std::ceil(height))};
}

Rect Toolbox::GetList() const
{
    const std::vector<Rect> chips = GetChips();
    const int top = (chips.empty() ? GetRemark() : chips.back()).Bottom() + kMargin;
    return Rect::FromEdges(GetBounds().x, top, GetBounds().Right(), GetBounds().Bottom());
}

Rect Toolbox::GetRow(int index) const
{
    const Rect list = GetList();
    return {list.x + kMargin / 2, list.y + index * kRowHeight - m_scroll, list.width - kMargin, kRowHeight};
}

int Toolbox::RowAt(Point pixel) const
{
    const Rect list = GetList();
    const int index = (pixel.y - list.y + m_scroll) / kRowHeight;
    return list.Contains(pixel) && index < std::ssize(m_listed) ? index : -1;
}

ScrollBar Toolbox::GetScrollBar() const
{
    return {GetList(), ScrollBar::Along::Right, float(m_scroll), float(m_listed.size() * kRowHeight)};
}

// The list

void Toolbox::SetQuery(std::string query)
{
    m_query = std::move(query);
    m_listed = m_query.empty() ? GetShelves()[m_shelf].List() : SearchKinds(m_query);
    if (!GetAppSettings().advancedMode)
        std::erase_if(m_listed, [&](const CSymbol* symbol) { return !m_previews.IsHighLevel(symbol->GetKind()); });
    m_remark = m_query.empty() ? "" : m_listed.empty() ? kNothingFound : FindRemark(m_query, *m_listed.front());
    m_scroll = 0;
    m_lit = m_search && !m_listed.empty() ? 0 : -1;
    Invalidate();
}

void Toolbox::ScrollTo(float position)
{
    m_scroll = std::max<int>(std::min(position, GetScrollBar().total - GetList().height), 0);
    Invalidate();
}

void Toolbox::Light(int row)
{
    if (std::exchange(m_lit, row) != row)
        Invalidate();
}

void Toolbox::PlaceLit()
{
    SchematicPane& paper = m_editor.Schematic();
    const std::optional<Point> aim = m_aim ? std::exchange(m_aim, {}) : paper.GetAim();
    if (m_lit >= 0)
        m_editor.Act([&] { paper.Place(m_listed[m_lit]->GetKind(), paper.GetDropSpot(aim)); });
}

// The search

void Toolbox::StartSearch(std::optional<Point> aim)
{
    SetQuery({});
    m_search = OpenEditBox({.window = m_editor.GetWindow(),
                            .area = GetQueryLine(),
                            .look = {look::kFont, look::kText, look::kWell},
                            .text = {},
                            .changed = [this](const std::string& query) { SetQuery(query); },
                            .ended = [this](EditEnd how) { EndSearch(how); },
                            .unused = [this](const KeyEvent& key) { Step(key); }});
    m_aim = aim;
    m_editor.Hint("Type a name or a subject. Up and Down choose, Enter places it, Esc goes back.");
    Invalidate();
}

void Toolbox::ForgetAim()
{
    if (!m_search)
        m_aim.reset();
}

void Toolbox::EndSearch(EditEnd how)
{
    if (how == EditEnd::Saved)
        return;
    m_search.reset();
    if (how == EditEnd::Entered)
        PlaceLit();
    if (how == EditEnd::Entered || how == EditEnd::Cancelled) {
        SetQuery({});
        ForgetAim();
    }
    Light(-1);
    m_editor.Hint({});
    Invalidate();
}

void Toolbox::Step(const KeyEvent& key)
{
    const int step = (key.virtualKey == VirtualKey::kDown) - (key.virtualKey == VirtualKey::kUp);
    if (step == 0 || m_listed.empty())
        return;
    Light(std::clamp<int>(m_lit + step, 0, m_listed.size() - 1));
    const int top = m_lit * kRowHeight;
    ScrollTo(std::min(std::max(m_scroll, top + kRowHeight - GetList().height), top));
}

// The mouse

void Toolbox::OnMouse(const MouseEvent& event)
{
    if (event.IsLeftPress())
        Press(event);
    else if (event.IsRelease())
        m_holdsScrollBar = false;
    else if (event.action == MouseAction::Wheel)
        ScrollTo(m_scroll - event.wheel.y * kRowHeight);

    if (m_holdsScrollBar)
        return ScrollTo(GetScrollBar().PositionAt(event.point));
    const int row = RowAt(event.point);
    if (row >= 0 || !m_search)
        Light(row);
    if (row >= 0 && !m_search)
        m_editor.Hint("Drag it onto the paper, or double-click it.");
    m_editor.GetWindow().SetCursor(GetField().Contains(event.point) ? Cursor::Text : Cursor::Arrow);
}

void Toolbox::Press(const MouseEvent& event)
{
    if (GetField().Contains(event.point))
        return StartSearch();
    const std::vector<Rect> chips = GetChips();
    const auto chip = std::ranges::find_if(chips, [&](const Rect& each) { return each.Contains(event.point); });
    m_holdsScrollBar = GetScrollBar().Contains(event.point);
    if (chip != chips.end()) {
        m_shelf = chip - chips.begin();
        SetQuery({});
    } else if (const int row = RowAt(event.point); row >= 0 && !m_holdsScrollBar) {
        Light(row);
        if (event.action == MouseAction::LeftDoubleClick)
            return PlaceLit();
        const auto place = [this, kind = m_listed[row]->GetKind()](Point at) {
            const bool isOnPaper = m_editor.GetFace() == EditorWnd::Face::Schematic;
            m_editor.Schematic().Place(kind, isOnPaper ? at : m_editor.Schematic().GetDropSpot({}));
        };
        m_editor.Stage().StartDrag(DragFromToolbox(m_previews, m_listed[row]->GetKind(), place), event.point);
    }
}

Tip Toolbox::GetTip(Point pixel)
{
    const int row = RowAt(pixel);
    return row >= 0 ? TipFor(*m_listed[row]) : Tip{};
}

// The picture

void Toolbox::Paint(Graphics& graphics)
{
    graphics.Clear(look::kPane);
    PaintField(graphics);
    for (size_t index = 0; const Rect& chip : GetChips()) {
        const bool isOpen = index == m_shelf;
        look::FillPlate(graphics, isOpen ? look::kAccent : look::kRaised, chip);
        graphics.DrawString(GetShelves()[index++].title, kChipFont, isOpen ? look::kWell : look::kText, ToRectF(chip),
                            {Alignment::Centre, Alignment::Centre, StringFormat::kNoWrap});
    }

    graphics.DrawString(m_remark, look::kFont, look::kText, ToRectF(GetRemark()), {Alignment::Near, Alignment::Far});
    const Rect list = GetList();
    graphics.Clip(ToRectF(list));
    const int end = std::min<int>((m_scroll + list.height) / kRowHeight + 1, m_listed.size());
    for (int index = m_scroll / kRowHeight; index < end; ++index)
        PaintRow(graphics, index);
    GetScrollBar().Draw(graphics, look::kLine);
}

void Toolbox::PaintField(Graphics& graphics) const
{
    const Rect field = GetField();
    look::FillPlate(graphics, m_search ? look::kAccent : look::kLine, field);
    look::FillPlate(graphics, look::kWell, field.Inflated(-1), look::kCorner - 2);
    DrawMagnifier(graphics, ToPointF(field.TopLeft() + Point{16, kFieldHeight / 2}), look::kDimText);

    if (m_search)
        return;
    const RectF line = ToRectF(GetQueryLine());
    graphics.DrawString(m_query.empty() ? "Find a component" : m_query, look::kFont,
                        m_query.empty() ? look::kDimText : look::kText, line, look::kOneLine);
    if (m_query.empty())
        graphics.DrawString("Ctrl+F", look::kSmallFont, look::kDimText.WithAlpha(150), line,
                            {Alignment::Far, Alignment::Centre});
}

void Toolbox::PaintRow(Graphics& graphics, int index)
{
    const CSymbol& symbol = *m_listed[index];
    const Rect row = GetRow(index);
    if (index == m_lit)
        look::FillPlate(graphics, m_search ? look::kLine : look::kRaised, row, look::kCorner + 4);
    const Point corner = row.TopLeft() + Point{kMargin / 2, (kRowHeight - kThumbnail.height) / 2};
    graphics.DrawImage(m_previews.GetThumbnail(symbol.GetKind(), kThumbnail, graphics.GetDensity()), ToPointF(corner));

    const Tip tip = TipFor(symbol);
    const bool isOffered = symbol.HasTag(Tag::Released) && WhyNotPlace(m_editor.Module(), symbol.GetKind()).empty();
    const float left = corner.x + kThumbnail.width + 7, width = row.Right() - left - 4;
    graphics.DrawStringAt(Shortened(tip.title, look::kBoldFont, width), look::kBoldFont,
                          isOffered ? look::kText : look::kDimText, {left, row.y + 6.0f});
    const RectF lines{left, row.y + 24.0f, width, 26};
    graphics.DrawString(WordsThatFit(tip.text, look::kSmallFont, lines.GetSize()), look::kSmallFont, look::kDimText,
                        lines);
}
