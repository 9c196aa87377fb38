/// Whatever a schematic works out may end up at any input of a component that paints.

#include "catalogue/symbol.h"
#include "model/messages/draw_request.h"
#include "support/screen/panels.h"

#include <cmath>

namespace {

class AbsurdNumbers : public PanelTest {
protected:
    static constexpr float kUsual = 3;

    static bool Paints(const CSymbol& symbol)
    {
        return (symbol.HasTag(Tag::Gui) || symbol.HasTag(Tag::Bitmap) || symbol.GetKind() == Kind::Scale) &&
               !symbol.GetInputs().empty() && symbol.GetInputs().front().type == View;
    }

    /// With all that it paints with, down to plain numbers.
    Ingredient Supplied(Kind kind)
    {
        const Ingredient inst = module.Add(kind);
        for (int in = 0; in < inst->InputCount(); ++in)
            if (const std::optional<Ingredient> source = SourceOf(inst->In(in).GetType()))
                *source >> inst[in];
        if (kind == Kind::BitmapCreate)
            inst->L2R_Trigger(synth.NewTriggerId(), 3);
        return inst;
    }

    std::optional<Ingredient> SourceOf(ConnectorType type)
    {
        switch (type) {
        case Float:
        case Int:
        case Boolean: return numbers.emplace_back(Number(module, kUsual));
        case Area: return Supplied(Kind::FloatToArea);
        case Bitmap: return Supplied(Kind::BitmapCreate);
        case ConnectorType::Pen: return Supplied(Kind::Pen);
        case ConnectorType::Font: return Supplied(Kind::Font);
        case ConnectorType::ColourMatrix: return module.Add(Kind::ColourMatrix);
        case ConnectorType::Colour: return Text("Blue");
        case ConnectorType::FloatArray: return Text("0,1,-1,1e30,0.5");
        case String: return Text("dot");
        default: return {};
        }
    }

    Ingredient Text(const char* text) const { return module.Add(Kind::String).Holding(text); }

    Recipe module = root;
    std::vector<Ingredient> numbers;
};

TEST_F(AbsurdNumbers, SpoilNothingThatIsPaintedAfterwards)
{
    constexpr ::Colour kMark{0xFF123456};
    int paintings = 0;
    for (const CSymbol* symbol : GetAllSymbols()) {
        if (!Paints(*symbol))
            continue;
        module = root.Module();
        const Ingredient panel = AddGui(module, {10, 10}), inst = panel >> Supplied(symbol->GetKind());
        const std::vector<Ingredient> own = std::exchange(numbers, {});
        if (inst->OutputCount() > 0 && inst->Out(0).GetType() == View)
            inst >> Supplied(Kind::Text) >> Supplied(Kind::Ellipse) >> Supplied(Kind::BitmapDraw);
        panel >> Filled(module, {0, 0, 2, 2}, kMark);
        numbers.clear();

        const auto paint = [&](Graphics& graphics) { panel.As<CInstModStart>().DrawPanel({graphics, kZoom}); };
        for (const Ingredient number : own) {
            for (const float absurd : {NAN, INFINITY, 1e9f, -1e9f, 1e-30f, 0.0f}) {
                Set(number, absurd);
                ASSERT_EQ(Drawn({100, 100}, paint).Pixel(10, 10), kMark) << symbol->GetIdentifier() << ": " << absurd;
                ++paintings;
            }
            Set(number, kUsual);
        }
    }
    EXPECT_GT(paintings, 100) << "the kinds that paint were not found";
}

} // namespace
