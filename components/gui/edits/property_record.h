#pragma once

#include <cstdint>
#include <optional>
#include <vector>

class ArchiveReader;
class ArchiveWriter;

/// What a file says about a component's row on a properties panel: whether it has one, and how the row is laid out.
struct PropertyRecord {
    struct ObjectLayout {
        float x, y;
        int panelWidth, panelHeight;
        float areaWidth = 0, areaHeight = 0; ///< 0 where the file doesn't say
    };

    struct Layout {
        std::vector<ObjectLayout> objects;
        std::vector<int16_t> wirelessOrder;
    };

    bool open = false;
    std::optional<Layout> layout;

    void Save(ArchiveWriter& archive) const;
    void Load(ArchiveReader& archive, int version);
};
