#pragma once

#include "model/messages/mouse_message.h"
#include "model/panel/module_gui.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/window/window.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"

/// A window that shows one module's box at ten pixels a square, and notes what it is asked.
class TestView : public SchematicView, WindowContent {
public:
    static constexpr float kZoom = 10;

    const CInstCustom* shown = nullptr;
    Size size{800, 600};
    std::vector<Rect> redraws;
    std::function<void()> onPaintNow = [] {};
    int fullScreenToggles = 0;
    int keys = 0; ///< that reached the window itself
    std::function<void()> onKey = [] {};

    struct Edit {
        CInst* inst;
        StringArray before, after;
        bool operator==(const Edit&) const = default;
    };
    /// Those that changed something.
    std::vector<Edit> edits;

    void RedrawAll() override {}
    void RedrawInst(const CInst&) override {}
    void RedrawRect(const Rect& pixels) override { redraws.push_back(pixels); }
    void PaintNow() override { onPaintNow(); }
    Size GetSize() const override { return size; }
    Point ToScreen(Point pixel) const override { return pixel; }
    void ToggleFullScreen() override { ++fullScreenToggles; }

    std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area) const override
    {
        return &module == shown ? std::optional(area.Moved(ToPointF(module.GetPos())).Scaled(kZoom)) : std::nullopt;
    }
    std::optional<RectF> BodyToWindow(const CInst& inst, const RectF& area) const override;
    Window& GetWindow() override;
    void OnEditFinished(CInst& inst, const StringArray& before, std::shared_ptr<void>) override;

private:
    void OnPaint(Graphics&, const Rect&) override {}
    void OnKey(const KeyEvent& key) override
    {
        if (key.isDown)
            ++keys, onKey();
    }

    std::optional<Window> m_window; ///< from its first need
};

/// A root module with a front panel of 20 by 20 squares in a window, and a hand that works it.
class PanelTest : public SchematicTest {
protected:
    using enum ConnectorType;
    static constexpr float kZoom = TestView::kZoom;
    /// Where the panel begins on the root's grid.
    static constexpr PointF kCorner{11, 11};

    PanelTest();
    ~PanelTest() override { synth.SetView(nullptr); }

    /// A Module GUI whose view has this size.
    static Ingredient AddGui(const Recipe& recipe, SizeF size);
    static Ingredient Number(const Recipe& recipe, float value);
    static Ingredient AreaOf(const Recipe& recipe, const RectF& area);
    static Ingredient Filled(const Recipe& recipe, const RectF& area, ::Colour colour);
    static Ingredient MouseArea(const Recipe& recipe, const RectF& area);
    /// Changes a Number, and sends a trigger.
    static void Set(Ingredient number, float value);

    /// Hangs a probe on an output.
    static Probe& Listen(Ingredient source, int out = 0);
    float FloatOf(Ingredient source, int out = 0) { return source->Out(out).GetFloat(synth.NewTriggerId()); }

    /// Points are on the panel. Answers whether the message was handled.
    bool Send(MouseCode code, PointF point);
    void Release(PointF point);
    /// Here the point is on the grid that the component stands on.
    static bool SendTo(CInst& inst, MouseCode code, PointF point);

    /// The panel, or a part of it on top of an earlier picture.
    Image Paint();
    void Repaint(Image& picture, const Rect& part);

    TestView view;
    Ingredient gui = AddGui(root, {20, 20});
};
