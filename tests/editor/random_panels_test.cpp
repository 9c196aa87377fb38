// Properties come and go, and a hand plays, types and drags on their rows and on panels. STEPS is for a long run.
#include "editing_fixture.h"
#include "editor/window/editor_wnd.h"
#include "model/panel/left_button.h"
#include "model/panel/module_gui.h"
#include "model/wireless/wireless_out.h"
#include "monkey.h"
#include "platform/window/pointer.h"
#include "support/screen/typist.h"

namespace {

constexpr Kind kKinds[] = {
    Kind::Float,
    Kind::Int,
    Kind::String,
    Kind::Boolean,
    Kind::Colour,
    Kind::IndexSelector,
    Kind::TriggerButton,
    Kind::Module,
    Kind::Module,
    Kind::ModuleGui,
    Kind::ModulePropertiesGui,
    Kind::WirelessOutput,
    Kind::EditControl,
    Kind::MouseArea,
    Kind::MouseDrag,
    Kind::YDragAccumulate,
    Kind::DropListControl,
    Kind::ViewArea,
    Kind::CustomDialog,
    Kind::MouseLeftDown,
};

/// Null unless the nearest properties panel around the component is an automatic one that is open.
CInstCustom* OpenPanelAround(const CInst& inst)
{
    for (CInstCustom* module = inst.GetParent(); module; module = module->GetParent()) {
        const bool sendsOtherwise = std::ranges::any_of(module->Insts(), [](const auto& child) {
            const auto* out = dynamic_cast<const CInstWirelessOut*>(child.get());
            return out && out->GetChannel() == kPropertiesChannel;
        });
        if (sendsOtherwise)
            return nullptr;
        if (module->Panels().GetWiring(PanelKind::Properties))
            return module->Panels().Shows(PanelKind::Properties) ? module : nullptr;
    }
    return nullptr;
}

class RandomPanels : public Editing {
protected:
    void SetUp() override
    {
        Editing::SetUp();
        window.emplace(*edit);
    }
    void TearDown() override
    {
        window.reset();
        Editing::TearDown();
    }

    int Below(int count) { return random() % count; }

    CInstCustom& AnyModule()
    {
        const InstList modules = InstsWithin(Root(), &CInst::AsModule);
        return modules.empty() ? Root() : *modules[Below(modules.size())]->AsModule();
    }

    void Edit()
    {
        CInstCustom& module = AnyModule();
        const InstList properties = InstsWithin(Root(), &CInst::PropIsEditable);
        const bool hasBox = module.GetParent();
        switch (Below(8)) {
        case 0: return hasBox ? module.Panels().ToggleEditPanel() : void();
        case 1: return hasBox ? module.Panels().ToggleFrontPanel() : void();
        case 2: return window->SetFace(EditorWnd::Face{Below(4)});
        case 3: return window->Show(module);
        case 4:
            return edit->EditWithCopies("Wiring", module, [kind = PanelKind{Below(2)}](CInst& each) {
                if (each.AsModule()->Panels().CanToggleWiring(kind))
                    each.AsModule()->Panels().ToggleWiring(kind);
            });
        default:
            if (CInst* property = properties.empty() ? nullptr : properties[Below(properties.size())])
                edit->Edit("Property", *property->GetParent(), *property, [](CInst& each) { each.PropToggle(); });
        }
    }

    /// Clicks into the module's box, drags, and types into what may have opened.
    void PlayOnPanel(CInstCustom& module)
    {
        if (!module.GetParent())
            return;
        window->Show(*module.GetParent());
        window->SetFace(EditorWnd::Face::Schematic);
        if (!module.Panels().Current())
            return;
        const RectF area = module.Panels().Current()->GetArea().Moved(ToPointF(module.GetPos()));
        const auto pixel = [&] {
            const PointF at = area.TopLeft() + PointF{Below(100) * area.width / 100, Below(100) * area.height / 100};
            return Rounded(window->Schematic().GetViewport().ToPixels(at));
        };
        window->OnMouse({MouseAction::LeftDown, pixel()});
        for (int moves = Below(3); moves > 0; --moves)
            window->OnMouse({MouseAction::Move, pixel()});
        window->OnMouse({MouseAction::LeftUp, pixel()});
        Type(window->GetWindow(), Below(2) ? "7\n" : "\x1B");
    }

    void Check()
    {
        const LeftButton& button = synth->Service<LeftButton>();
        EXPECT_FALSE(button.IsDown() || button.IsTaken() || IsPointerHidden());
        for (CInst* property : InstsWithin(Root(), &CInst::PropIsShown)) {
            if (!OpenPanelAround(*property))
                continue;
            CInstCustom* row = property->PropGetDialog();
            ASSERT_TRUE(row) << property->GetName();
            ++rowsSeen;
            if (const CInst* field = row->FindInstByKind(Kind::EditControl)) {
                EXPECT_EQ(field->PropGetValues().front(), property->Out(0).GetString(synth->NewTriggerId()));
            }
        }
    }

    std::mt19937 random{1};
    int rowsSeen = 0;
    std::optional<EditorWnd> window;
};

} // namespace

TEST_F(RandomPanels, KeepEveryRowFilledAndNoButtonDown)
{
    const ScopedValue still(GetAppSettings().animateModules, false);
    Monkey monkey(*edit, kKinds, Monkey::kOrderly, 1);
    const int steps = CountFromEnvironment("STEPS", 500);
    for (int step = 0; step < steps && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        if (Below(3) == 0)
            PlayOnPanel(AnyModule());
        else
            window->Act([&] { Below(2) ? Edit() : monkey.Act(); });
        Check();
    }
    EXPECT_GT(rowsSeen, steps / 4);
    TakeMessages();
}
