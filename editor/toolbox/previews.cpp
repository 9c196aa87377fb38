#include "editor/toolbox/previews.h"

#include "catalogue/symbol.h"
#include "components/factory.h"
#include "editor/canvas/viewport.h"
#include "editor/window/look.h"
#include "model/module/module.h"

ComponentPreviews::ComponentPreviews() : m_lifeless(GetComponentFactory())
{
    m_lifeless.Root().SetLive(false);
}

ComponentPreviews::~ComponentPreviews() = default;

CInst* ComponentPreviews::Build(Kind kind)
{
    const auto [entry, isNew] = m_insts.try_emplace(kind);
    const CSymbol& symbol = *GetSymbol(kind);
    if (isNew && !symbol.HasTag(Tag::External) && !symbol.HasTag(Tag::Midi))
        entry->second = m_lifeless.Factory().Create(kind, m_lifeless.Root(), {});
    return entry->second.get();
}

Rect ComponentPreviews::GetBounds(Kind kind)
{
    const CInst* inst = Build(kind);
    return inst ? inst->GetRect(1) : GetSymbol(kind)->GetBounds();
}

bool ComponentPreviews::IsHighLevel(Kind kind)
{
    const CInst* inst = Build(kind);
    return inst ? inst->IsHighLevel() : !GetSymbol(kind)->HasTag(Tag::Low);
}

void ComponentPreviews::Draw(Graphics& graphics, Kind kind, PointF pixel, float zoom)
{
    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(Transform::Translation(pixel));
    if (CInst* inst = Build(kind))
        return inst->Draw(graphics, zoom);

    const CSymbol& symbol = *GetSymbol(kind);
    symbol.DrawShadows(graphics, zoom, 0, 0);
    symbol.DrawShapes(graphics, zoom, 0, 0);
    for (const Pin& pin : symbol.GetInputs())
        pin.Draw(graphics, zoom, pin.x, pin.y);
    for (const Pin& pin : symbol.GetOutputs())
        pin.Draw(graphics, zoom, pin.x, pin.y);
}

const Image& ComponentPreviews::GetThumbnail(Kind kind, Size size, float density)
{
    constexpr float kLargestZoom = 7, kSmallestZoom = 4, kMargin = 0.7f;
    Image& thumbnail = m_thumbnails[kind];
    if (thumbnail.IsNull() || thumbnail.GetDensity() != density) {
        thumbnail = Image(size, density);
        Graphics graphics(thumbnail);
        look::FillPlate(graphics, look::kPaper, thumbnail.Bounds());
        // Of a tall one the top says more than all of it would.
        const RectF bounds = ToRectF(GetBounds(kind)).Inflated(kMargin);
        const float zoom =
            std::min({kLargestZoom, size.width / bounds.width, std::max(size.height / bounds.height, kSmallestZoom)});
        const PointF centred = ToRectF(thumbnail.Bounds()).Centre() - bounds.Centre() * zoom;
        Draw(graphics, kind, ToPointF(Rounded({centred.x, std::max(centred.y, -bounds.y * zoom)})), zoom);
    }
    return thumbnail;
}
