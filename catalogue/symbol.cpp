/*
 * Builds one `CSymbol` for each row of the kind table, all together when the catalogue is first
 * needed, and answers from them afterwards. The constructor joins the row, the layout worked out
 * from it and the help texts. Lookups index an array by kind number, and drawing hands the
 * layout's shapes to the stamps. The catalogue is neither changed nor destroyed once built, so the
 * pointers it gives out stay good.
 */
#include "catalogue/symbol.h"

#include "catalogue/help_texts.h"
#include "catalogue/kind_table.h"
#include "catalogue/stamps.h"
#include "catalogue/symbol_layout.h"

#include <cmath>
#include <deque>

namespace {

constexpr Pen kSelectionPen{Colour{0xFF00FF00}, 3};
constexpr int kOverhang = 2; ///< of shadows and captions beyond the bounds

/// Stands the pins of one side in their column and gives them their texts.
template <typename Declaration>
std::vector<Declaration> Declare(std::span<const Pin> pins, Point first, std::span<const char* const> texts)
{
    std::vector<Declaration> column;
    for (int index = 0; index < std::ssize(pins); ++index) {
        Pin pin = pins[index];
        pin.x = first.x;
        pin.y = first.y + kPinSpacing * index;
        // Texts may run out before the pins do: with three pins and one text, the second and third
        // pin get an empty one.
        pin.text = index < std::ssize(texts) ? texts[index] : "";
        column.push_back({pin});
    }
    return column;
}

struct Catalogue {
    Catalogue()
    {
        for (const KindRow& row : kKindTable)
            byKind[static_cast<size_t>(row.kind)] = &symbols.emplace_back(row);
        // The array is already in the order of the numbers, so leaving out its empty slots gives a
        // sorted list whatever the order of the table.
        std::ranges::remove_copy(byKind, std::back_inserter(byRisingKind), nullptr);
    }

    // A deque leaves its elements in place when it grows at the end. `byKind` points at them while
    // more are being added, which a growing vector would break.
    std::deque<CSymbol> symbols;
    std::array<const CSymbol*, kKindSlotCount> byKind{};
    std::vector<const CSymbol*> byRisingKind;
};

const Catalogue& TheCatalogue()
{
    // Never destroyed: a component that lives in a static object may need its symbol until the very end.
    static const Catalogue* const catalogue = new Catalogue;
    return *catalogue;
}

} // namespace

// The tags can be dereferenced untested because kind_table.cpp checks each row while compiling.
// The layout has to be there before the body runs, as it says where the two pin columns begin.
CSymbol::CSymbol(const KindRow& row)
    : m_row(row), m_tags(*row.Tags()), m_layout(std::make_unique<SymbolLayout>(LayOutSymbol(row)))
{
    const HelpTexts texts = FindHelpTexts(row.kind);
    m_help = texts.help;
    m_inputs = Declare<CSymbInput>(row.Inputs(), m_layout->firstInput, texts.inputs);
    m_outputs = Declare<CSymbOutput>(row.Outputs(), m_layout->firstOutput, texts.outputs);
}

// Stands here, where `SymbolLayout` is a complete type, which deleting the layout requires.
CSymbol::~CSymbol() = default;

Kind CSymbol::GetKind() const
{
    return m_row.kind;
}

std::string_view CSymbol::GetIdentifier() const
{
    return m_row.identifier;
}

std::string_view CSymbol::GetName() const
{
    return m_row.body.name;
}

std::string_view CSymbol::GetDisplayName() const
{
    return m_row.displayName;
}

std::string_view CSymbol::GetClassName() const
{
    // The table writes `none` for a kind without a class, and callers get an empty name instead.
    return m_row.className == "none" ? "" : m_row.className;
}

std::string_view CSymbol::GetTags() const
{
    return m_row.tags;
}

bool CSymbol::HasConnectorType(ConnectorType type) const
{
    const auto hasType = [type](const Pin& pin) { return pin.type == type; };
    return std::ranges::any_of(m_inputs, hasType) || std::ranges::any_of(m_outputs, hasType);
}

Rect CSymbol::GetBounds() const
{
    return m_layout->bounds;
}

std::optional<Rect> CSymbol::GetEditArea() const
{
    return m_layout->editArea;
}

void CSymbol::DrawShapes(Graphics& graphics, float zoom, int x, int y) const
{
    // A stamp ends at its reach, so the bounds are widened; otherwise shadows and captions that
    // stick out would be cut off.
    DrawStamped(graphics, m_layout->shapes, GetBounds().Inflated(kOverhang), Layer::Shapes, zoom,
                ToPointF({x, y}) * zoom);
}

void CSymbol::DrawShadows(Graphics& graphics, float zoom, int x, int y) const
{
    DrawStamped(graphics, m_layout->shapes, GetBounds().Inflated(kOverhang), Layer::Shadow, zoom,
                ToPointF({x, y}) * zoom);
}

void CSymbol::DrawOutline(Graphics& graphics, float zoom, int x, int y) const
{
    // On whole pixels, so that the frame is sharp at every zoom.
    const auto pixel = [zoom](int grid) { return std::trunc(zoom * static_cast<float>(grid)); };
    // The edges are cut to whole pixels one by one, not the width: at zoom 2.5, edges at 1 and 4
    // land on 2 and 10.
    const Rect box = GetBounds().Moved({x, y});
    graphics.DrawRectangle(kSelectionPen,
                           RectF::FromEdges(pixel(box.x), pixel(box.y), pixel(box.Right()), pixel(box.Bottom())));
}

const CSymbol* GetSymbol(Kind kind)
{
    return GetSymbol(static_cast<int>(kind));
}

const CSymbol* GetSymbol(int kind)
{
    // Null also comes back for a number within range that no row has, such as 0 or the file-only
    // 542 and 543.
    return kind >= 0 && kind < kKindSlotCount ? TheCatalogue().byKind[kind] : nullptr;
}

std::span<const CSymbol* const> GetAllSymbols()
{
    return TheCatalogue().byRisingKind;
}
