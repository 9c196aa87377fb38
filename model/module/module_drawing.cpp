// A module's box on the schematic: a body with a panel or with the names of its inputs, and small signs of its state.

#include "catalogue/kinds.h"
#include "model/messages/draw_request.h"
#include "model/module/module.h"
#include "model/module/module_signs.h"
#include "model/module/ports.h"
#include "model/panel/module_gui.h"
#include "model/references/reference.h"
#include "model/synth.h"
#include "model/wireless/wireless.h"
#include "model/wireless/wireless_sign.h"
#include "platform/drawing/labels.h"
#include "platform/drawing/shapes.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

constexpr Colour kBodyGrey{0x80808080};
constexpr Colour kTabGrey{0xFF8C8C8C};
constexpr Colour kIdleWaves{0xFFD2D2D2};
constexpr Hatch kLeftOutHatch{Colour{0xFF404040}, Colour{0xFFE6C84B}};
constexpr Pen kSelectionPen{Colour{0xFF00FF00}, 3};
constexpr float kCorner = 1;

std::string TabText(const CInstAllIn& port)
{
    const std::string& caption = port.GetCaption();
    return caption.empty() ? port.GetLabel() : caption == "<0>" ? "" : caption;
}

void DrawInputTabs(Graphics& graphics, float zoom, const CInstCustom& module, const RectF& body)
{
    const Font font{"Arial", 0.8f * zoom};
    for (const CInstAllIn* port : module.InPorts()) {
        const std::string text = TabText(*port);
        if (text.empty() || body.width <= 2)
            continue;
        const float row = port->Outside().GetPinOffset().y;
        const RectF tab = RectF{body.x + 0.7f, body.y + row - 0.8f, body.width - 1.7f, 1.6f}.Scaled(zoom);
        graphics.FillPath(kTabGrey, TabPath(tab, RoundEnd::Right));
        graphics.DrawString(Shortened(text, font, tab.width - 0.65f * zoom), font, kWhite,
                            tab.Moved(PointF{0.4f, 0.06f} * zoom),
                            {Alignment::Near, Alignment::Centre, StringFormat::kNoWrap});
    }
}

/// `at` is the module's position; this and the following take grid squares.
void DrawBody(Graphics& graphics, float zoom, const CInstCustom& module, PointF at)
{
    const RectF body = ToRectF(module.GetBody()).Moved(at);
    const auto fill = [&] { FillRoundRect(graphics, kBodyGrey, body.Scaled(zoom), kCorner * zoom); };

    const CInstModStart* gui = module.Panels().Current();
    if (!gui) {
        fill();
        DrawInputTabs(graphics, zoom, module, body);
    } else if (gui->GetPanelKind() == PanelKind::Properties) {
        fill();
    } else if (gui->GetBorder() == Border::Hidden) {
        if (gui->IsViewUnlinked() && body.width >= 3) // else nothing would show that there is a module
            DrawRoundRect(graphics, {kBodyGrey, zoom / 8, DashStyle::LongDash}, body.Scaled(zoom), kCorner * zoom);
    } else if (!module.GetSynth().IsPlayer()) {
        const Graphics::SavedState saved(graphics);
        graphics.Clip(gui->GetArea().Moved(at).Scaled(zoom), ClipMode::Exclude);
        fill();
    }
}

void DrawLeftOutBorder(Graphics& graphics, float zoom, const RectF& body)
{
    const Graphics::SavedState saved(graphics);
    graphics.Clip(RoundRectPath(body.Inflated(-0.25f).Scaled(zoom), kCorner * zoom / 2), ClipMode::Exclude);
    FillRoundRect(graphics, kLeftOutHatch, body.Scaled(zoom), kCorner * zoom);
}

PropertiesButton ButtonOf(const CInstCustom& module)
{
    if (!module.Panels().Shows(PanelKind::Properties))
        return PropertiesButton::Open;
    const bool staysOpen = module.Flags().propertiesPinned || !GetAppSettings().autoCloseProperties;
    return staysOpen ? PropertiesButton::Pinned : PropertiesButton::Close;
}

/// For a module that sends to those beside it. The sign makes way for the properties button.
void DrawWirelessSign(Graphics& graphics, float zoom, const CInstCustom& module, const RectF& body)
{
    const auto* sender = static_cast<const CInstWireless*>(module.FindChildByKind(Kind::ModuleWirelessOutput));
    if (!sender || module.Panels().Shows(PanelKind::Properties))
        return;
    const PointF dot{body.Right() - 1.275f,
                     module.Panels().GetGui(PanelKind::Properties) ? body.y + 1 : body.Bottom() - 1};
    DrawWaves(graphics, zoom, dot, 0, sender->IsConnected() ? kConnectedWaves : kIdleWaves);
}

/// Those that lie over the panel.
void DrawSigns(Graphics& graphics, float zoom, const CInstCustom& module, const RectF& body)
{
    DrawWirelessSign(graphics, zoom, module, body);
    if (module.Flags().locked)
        DrawLockSign(graphics, zoom, body.TopLeft());
    if (module.Panels().GetGui(PanelKind::Properties))
        DrawPropertiesButton(graphics, zoom, body.BottomRight(), ButtonOf(module));
}

/// Shows that the edits in sight hold a reference's texts, and which.
void DrawReferenceNote(Graphics& graphics, const CInstReference& reference, const CInstCustom& shown)
{
    constexpr Colour kNoteBlue{0xFF0000FF};
    graphics.DrawString(Format("base=%d nVars=%d", reference.GetVarBase(shown), reference.GetVarCount()),
                        {"Arial Black", 14}, kNoteBlue, {0, 0, 300, 20});
}

} // namespace

void CInstCustom::Draw(Graphics& graphics, float zoom)
{
    DrawInPlaceOf(graphics, zoom, ToPointF(GetPos()), nullptr);
}

void CInstCustom::DrawInPlaceOf(Graphics& graphics, float zoom, PointF at, CInstReference* reference)
{
    const RectF body = ToRectF(GetBody()).Moved(at);
    const bool hasOwnPins = !reference;

    if (hasOwnPins && !GetSynth().IsPlayer())
        DrawPinShadows(graphics, zoom, at);
    DrawBody(graphics, zoom, *this, at);
    if (m_flags.leftOutOfExports)
        DrawLeftOutBorder(graphics, zoom, body);
    if (!m_flags.syncSuspended && IsSynced())
        DrawSyncSign(graphics, zoom, {body.x, body.Bottom()});
    DrawNameTag(graphics, GetLabel(), PointF{body.x, body.y - 1.5f} * zoom, 1.1f * zoom,
                TruncateToInt(body.width * zoom));

    if (CInstModStart* gui = m_panels.Current()) {
        const PointF corner = (at + gui->GetArea().TopLeft()) * zoom;
        const DrawRequest request{.graphics = graphics, .zoom = zoom, .origin = -corner, .reference = reference};
        if (reference) // its texts are not those of the module's picture
            gui->DrawPanel(request);
        else
            gui->DrawPanelPicture(request);
    }
    if (GetSynth().ShowsPanelsOnly())
        return;
    DrawSigns(graphics, zoom, *this, body);
    if (hasOwnPins)
        DrawConnectors(graphics, zoom, at);
}

void CInstCustom::DrawSymbol(Graphics& graphics, float zoom, Point at)
{
    graphics.DrawRectangle(kSelectionPen, ToRectF(GetBody().Moved(at)).Scaled(zoom));
    if (!GetSynth().ShowsPanelsOnly()) // the frame runs through the pins
        DrawConnectors(graphics, zoom, ToPointF(at));
}

void CInstCustom::DrawContents(Graphics& graphics, const ContentsLook& look)
{
    if (const CInstReference* reference = GetSynth().GetCurrentReference())
        DrawReferenceNote(graphics, *reference, *this);
    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(Transform::Translation(-m_viewOrigin));
    m_contents.Draw(graphics, m_zoom, look);
}
