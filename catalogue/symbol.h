#pragma once

#include "catalogue/kind.h"
#include "catalogue/pin.h"
#include "catalogue/tag.h"
#include "platform/drawing/geometry.h"

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

class Graphics;
struct KindRow;
struct SymbolLayout;

/// Describes one kind of component: its names, its pins and its picture on the schematic. Symbols never change and are
/// never freed, so any thread may read them and a pointer to one may be kept, or to its pins and texts.
class CSymbol {
public:
    explicit CSymbol(const KindRow& row);
    ~CSymbol();

    Kind GetKind() const;
    std::string_view GetIdentifier() const;  ///< the kind's name in C++: "FilledRectangle"
    std::string_view GetName() const;        ///< the short name: "FRect"; empty for most operators
    std::string_view GetDisplayName() const; ///< what a component of the kind calls itself: "Filled Rectangle"
    std::string_view GetHelp() const { return m_help; }
    std::string_view GetClassName() const; ///< empty for the few kinds that have no component

    bool HasTag(Tag tag) const { return m_tags.Has(tag); }
    std::string_view GetTags() const; ///< as words: "rel GUI"

    std::span<const CSymbInput> GetInputs() const { return m_inputs; }
    std::span<const CSymbOutput> GetOutputs() const { return m_outputs; }
    bool HasConnectorType(ConnectorType type) const;

    /// In grid units from the component's position, like the pins and the edit area.
    Rect GetBounds() const;
    /// Where a component that is edited in place shows its edit field.
    std::optional<Rect> GetEditArea() const;

    // Each draws at a component's grid position; the zoom is in pixels per grid unit. The pins are not drawn with the
    // symbol, because a component's connectors may change their types and their number.
    void DrawShapes(Graphics& graphics, float zoom, int x, int y) const;
    void DrawShadows(Graphics& graphics, float zoom, int x, int y) const;
    void DrawOutline(Graphics& graphics, float zoom, int x, int y) const; ///< the frame of a selected component

private:
    const KindRow& m_row;
    TagSet m_tags;
    std::string_view m_help;
    std::vector<CSymbInput> m_inputs;
    std::vector<CSymbOutput> m_outputs;
    std::unique_ptr<const SymbolLayout> m_layout;
};

/// Null when the kind has no symbol. The catalogue builds itself at the first call.
const CSymbol* GetSymbol(Kind kind);
/// For a number from a file, which may be anything.
const CSymbol* GetSymbol(int kind);

/// Every symbol, by rising kind.
std::span<const CSymbol* const> GetAllSymbols();
