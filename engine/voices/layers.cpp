#include "engine/voices/layers.h"

#include <algorithm>

std::vector<int> MatchLayers(std::span<const IntArray, 4> bounds, float key, float velocity)
{
    const auto isBetween = [](float value, const IntArray& low, const IntArray& high, size_t layer) {
        return (layer >= low.size() || low[layer] <= value) && (layer >= high.size() || value <= high[layer]);
    };
    const size_t count = std::ranges::max_element(bounds, {}, &IntArray::size)->size();
    std::vector<int> layers;
    for (size_t layer = 0; layer < count; ++layer)
        if (isBetween(key, bounds[0], bounds[1], layer) && isBetween(velocity, bounds[2], bounds[3], layer))
            layers.push_back(layer);
    return layers;
}
