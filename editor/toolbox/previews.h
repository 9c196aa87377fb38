#pragma once

#include "catalogue/kind.h"
#include "model/synth.h"
#include "platform/drawing/image.h"

#include <map>

class Graphics;

/// What components look like before they are placed. They are built in a schematic that never comes to life, so none
/// starts a timer or runs; those that would look for devices aren't built at all, and show their symbols.
class ComponentPreviews {
public:
    ComponentPreviews();
    ~ComponentPreviews();

    /// In squares from its position.
    Rect GetBounds(Kind kind);
    /// With its position at a pixel.
    void Draw(Graphics& graphics, Kind kind, PointF pixel, float zoom);
    /// On a scrap of paper. All are of one size.
    const Image& GetThumbnail(Kind kind, Size size, float density);
    bool IsHighLevel(Kind kind);

private:
    /// Null for one that shows its symbol.
    CInst* Build(Kind kind);

    CSynth m_lifeless;
    std::map<Kind, std::unique_ptr<CInst>> m_insts;
    std::map<Kind, Image> m_thumbnails;
};
