#pragma once

#include "platform/drawing/geometry.h"

#include <cstdint>
#include <vector>

class ArchiveReader;
class ArchiveWriter;
class CInstCustom;

/// Where the views of a row lie on the properties panel. It outlasts the row's module, and is what a file keeps of it.
struct RowLayout {
    struct View {
        PointF position;
        Size box;
        SizeF area; ///< 0 where the file doesn't say
    };

    std::vector<View> views;
    std::vector<int16_t> wirelessOrder;

    /// Before the row's first place, and where a file doesn't say all.
    bool IsEmpty() const { return views.empty(); }
    bool IsComplete() const;
    std::vector<RectF> GetPlaces() const;
    /// Where it lies on one of these, it moves up or down to the first free place. Answers whether it did.
    bool MoveClearOf(const std::vector<RectF>& taken);

    static RowLayout Of(CInstCustom& row);
    void ApplyTo(CInstCustom& row) const;
    void ApplyOrderTo(CInstCustom& row) const;

    void Save(ArchiveWriter& archive) const;
    /// Old records have no counts: there, all rows of a kind have so many views.
    static RowLayout Load(ArchiveReader& archive, int version, int oldCount);
};
