#pragma once

#include "editor/window/pane.h"

class CInstCustom;

/// The strip above the paper: a small picture of each module from the root down to the one that is shown, and the
/// switch between its schematic and its panel.
class Navigator final : public Pane {
public:
    static constexpr int kHeight = 52;

    using Pane::Pane;

    void Paint(Graphics& graphics) override;
    void OnMouse(const MouseEvent& event) override;
    Tip GetTip(Point pixel) override;

private:
    struct Button {
        Rect box;
        std::string text;
        Tip tip;
        bool isCurrent;
        std::function<void()> press;
        const CInstCustom* module = nullptr;
    };

    std::vector<Button> GetSwitches() const;
    /// From the current module outwards, as far as there is room left of that pixel.
    std::vector<Button> GetPath(int right) const;
    std::vector<Button> GetButtons() const;

    void PaintSwitch(Graphics& graphics, const Button& button) const;
    void PaintStep(Graphics& graphics, const Button& step) const;
    Colour InkOf(const Button& button) const;

    Rect m_lit;
};
