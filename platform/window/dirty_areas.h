#pragma once

#include "platform/drawing/geometry.h"

#include <vector>

/// The parts of a picture that wait to be drawn again. Each part costs one walk through all that draws, so parts that
/// overlap become one, and so do all of them once they are many.
class DirtyAreas {
public:
    static constexpr size_t kMostAreas = 8;

    void Add(Rect area);

    /// No two of them share a pixel.
    std::vector<Rect> Take();

private:
    std::vector<Rect> m_areas;
};
