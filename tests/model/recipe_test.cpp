#include "support/schematic.h"

#include "catalogue/symbol.h"
#include "model/module/ports.h"
#include "model/wiring/can_link.h"
#include "model/wiring/link.h"

#include <gmock/gmock.h>

namespace {

using enum ConnectorType;
using Recipes = SchematicTest;

/// Empty unless both are there.
std::string TextBetween(const std::string& text, const std::string& before, const std::string& after)
{
    const size_t start = text.find(before), end = text.find(after);
    return std::max(start, end) == text.npos ? "" : text.substr(start + before.size(), end - start - before.size());
}

} // namespace

TEST_F(Recipes, NameConnectorsByPinOrByPort)
{
    const Recipe inner = root.Module();
    inner.Input(Mono, {4, 20}, "Lower");
    inner.Input(Mono, {4, 10}, "Upper");
    const Ingredient glide = root.Add(Kind::Glide);
    root.Input(Mono) >> glide["Glide"] >> inner["Lower"];

    EXPECT_TRUE(!glide->In(0).IsLinked() && glide->In(1).IsLinked());
    ASSERT_TRUE(!inner->In(0).IsLinked() && inner->In(1).IsLinked());
    EXPECT_EQ(&inner->In(1).Links()[0]->Start(), &glide->Out(0));
}

TEST_F(Recipes, SayWhatIsWrongAndWhere)
{
    const Ingredient glide = root.Add(Kind::Glide, {7, 9}, "Slow");
    const Ingredient midi = root.Input(Midi);
    const Ingredient stranger = root.Module().Input(Mono);

    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { glide >> glide[2]; }, "Glide \"Slow\" at 7,9 has no input 2"},
        {[&] { glide["Sound"] >> glide; }, "has no output \"Sound\""},
        {[&] { midi >> glide; }, "refuses a link at input 0: Midi can't be linked to Stream"},
        {[&] { stranger >> glide; }, "can only be linked within"},
        {[&] { glide.Holding(1); }, "holds no value"},
        {[&] {
             glide.Sized({8, 8});
         },
         "has a fixed size"},
        {[&] { glide.Typed(Mono); }, "has no type to choose"},
        {[&] { glide.As<CInstCustom>(); }, "is of another class"},
        {[&] { glide.Record(1); }, "has a shorter record"},
        {[&] { midi.Record(true); }, "refuses its record"},
        {[&] {
             root.Add(Kind::Glide, {256, 0});
         },
         "has no place 256,0"},
        {[&] { root.Add(Kind{999}); }, "can't take a component of kind 999"},
    };
    for (const auto& [step, complaint] : cases)
        EXPECT_THAT(step, testing::ThrowsMessage<RecipeError>(testing::HasSubstr(complaint)));
}

TEST_F(Recipes, LayOutFromLeftToRightWithoutOverlapsAndKeepThePortsOrder)
{
    const Recipe inner = root.Module();
    const auto out = inner.Output(Float);
    const auto first = inner.Input(Float, {}, "First"), second = inner.Input(Float, {}, "Second");
    Ingredient sum = second; // which feeds the upper pins, and so would like to stand on top
    for (int term = 0; term < 8; ++term) {
        sum = sum >> inner.Add(Kind::FloatAdd);
        (term == 5 ? first : inner.Add(Kind::Float)) >> sum[1];
    }
    sum >> out;
    root.Finish();

    EXPECT_EQ(inner->InPorts().front()->GetLabel(), "First");
    for (const CLink* link : inner->Contents().Links())
        EXPECT_LT(link->Start().GetPos().x, link->End().GetPos().x);
    for (const auto& one : inner->Insts())
        for (const auto& other : inner->Insts())
            EXPECT_TRUE(one == other || one->GetRect(1).Intersected(other->GetRect(1)).IsEmpty());
}

TEST(CanLink, KnowsWhatConverts)
{
    const std::tuple<ConnectorType, ConnectorType, bool> cases[] = {
        {Midi, String, true},   {String, Area, true},
        {Float, Poly, true},    {PolyDouble, Stream, false},
        {Template, View, true}, {Poly, Mono, true},
        {Stream, Float, false}, {Float, PolyInt, false},
        {View, String, false},  {Boolean, StreamBoolean, false},
    };
    for (const auto& [from, to, can] : cases)
        EXPECT_EQ(CanLink(from, to), can) << GetConnTypeName(from) << " to " << GetConnTypeName(to);
}

TEST_F(Recipes, WhatARefusalAdvisesMakesTheLink)
{
    int advised = 0;
    for (int pair = 0; pair < kConnectorTypeCount * kConnectorTypeCount; ++pair) {
        const ConnectorType from{pair / kConnectorTypeCount}, to{pair % kConnectorTypeCount};
        if (CanLink(from, to))
            continue;
        const Recipe module = root.Module();
        CInstOutput& start = module.Input(from)->Out(0);
        CInstInput& end = module.Output(to)->In(0);
        const std::string refusal = WhyNotLink(start, end);
        const std::string name =
            TextBetween(refusal, refusal.find("Put an ") == refusal.npos ? "Put a " : "Put an ", " between them.");
        for (const CSymbol* symbol : name.empty() ? std::span<const CSymbol* const>{} : GetAllSymbols()) {
            if (symbol->GetDisplayName() != name || !symbol->HasTag(Tag::Released))
                continue;
            const Ingredient between = module.Add(symbol->GetKind());
            const auto goesOn = [&](const auto& output) {
                const std::string next = WhyNotLink(*output, end);
                return next.empty() || next.ends_with("Put a Poly to Mono between them.");
            };
            EXPECT_EQ(WhyNotLink(start, between->In(0)), "") << refusal;
            EXPECT_TRUE(std::ranges::any_of(between->Outputs(), goesOn)) << refusal;
            ++advised;
        }
        root->Contents().RemoveInst(*module);
    }
    EXPECT_GT(advised, 100);
}
