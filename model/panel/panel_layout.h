#pragma once

#include "platform/drawing/geometry.h"

#include <bitset>

class ArchiveReader;
class ArchiveWriter;

enum class Border { Shown, Hidden };
enum class Edge { Left, Top, Right, Bottom };

/// Where a panel lies in its module's box, in grid squares. An edge that touches the border is anchored: it stays there
/// when the box changes its size.
class PanelLayout {
public:
    static constexpr int kLargestSide = 4096;

    Size GetBox() const { return m_box; }
    /// The area follows at the next ApplyEdgeAnchors.
    void SetBox(Size box);

    /// Counted from the module's position, which is one square inside the box.
    const RectF& GetArea() const { return m_area; }
    /// Takes the nearest whole squares that fit into the box.
    void SetArea(const RectF& area, Border border);
    /// The box grows or shrinks by as much as the area.
    void SetSize(SizeF size);

    bool IsAnchored(Edge edge) const { return m_anchors[static_cast<int>(edge)]; }
    /// Anchors the edges that touch the border, and frees the others.
    void RecomputeAnchors(Border border);
    void ApplyEdgeAnchors(Border border);
    /// Takes the anchored edges along when the border has been shown or hidden.
    void FollowBorder(Border border);

    /// In older data the module's record has them.
    static constexpr int kVersionWithBox = 53, kVersionWithArea = 55;
    void Save(ArchiveWriter& archive, Border border);
    void Load(ArchiveReader& archive, int version);

    /// In records, the byte in front of an area. With all edges anchored, no area follows.
    static constexpr uint8_t kAllAnchored = 0x0F, kWithoutBorder = 0x10;
    static RectF ReadArea(ArchiveReader& archive);

private:
    /// The most that the area can cover.
    RectF Room(Border border) const;
    void ClampToPanel(Border border);

    Size m_box{6, 3};
    RectF m_area{1, 1, 2, 1};
    std::bitset<4> m_anchors = kAllAnchored;
    bool m_savedWithoutBorder = false;
};
