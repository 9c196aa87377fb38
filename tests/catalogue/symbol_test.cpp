#include "catalogue/kinds.h"
#include "catalogue/symbol.h"

#include "support/fixtures.h"

#include <fstream>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

template <typename Declaration>
std::vector<Point> Places(std::span<const Declaration> pins)
{
    std::vector<Point> places;
    for (const Pin& pin : pins)
        places.push_back({pin.x, pin.y});
    return places;
}

/// "Float Int -> String"
std::string PinTypes(const CSymbol& symbol)
{
    std::string text;
    for (const Pin& pin : symbol.GetInputs())
        text.append(GetConnTypeName(pin.type)).append(" ");
    text += "->";
    for (const Pin& pin : symbol.GetOutputs())
        text.append(" ").append(GetConnTypeName(pin.type));
    return text;
}

} // namespace

TEST(Symbols, AreFoundByTheirKindAndByNoOtherNumber)
{
    EXPECT_GE(GetAllSymbols().size(), 524u);
    for (const CSymbol* symbol : GetAllSymbols())
        EXPECT_EQ(GetSymbol(symbol->GetKind()), symbol);

    for (const int number : {INT32_MIN, -1, 0, 381, 526, 542, 543, 643, kKindSlotCount, 65535, 65536 + 11})
        EXPECT_EQ(GetSymbol(number), nullptr) << number;
}

TEST(Symbols, HaveThePinsThatComponentsAndSavedLinksCountOn)
{
    std::ifstream file(TestFile("catalogue/linked_pins.txt"));
    ASSERT_TRUE(file);
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with('#'))
            continue;
        const CSymbol* symbol = GetSymbol(std::stoi(line));
        ASSERT_NE(symbol, nullptr) << line;
        EXPECT_EQ(PinTypes(*symbol), line.substr(line.find(' ') + 1)) << symbol->GetIdentifier();
    }
}

TEST(Symbols, PlaceTheirPinsAsTheirBodiesSay)
{
    const struct {
        Kind kind;
        Rect bounds;
        std::vector<Point> inputs, outputs;
    } cases[] = {
        {Kind::ModuleGui, {-1, 0, 7, 13}, {{0, 3}, {0, 5}, {0, 7}, {0, 9}, {0, 11}}, {{5, 3}, {5, 5}, {5, 7}}},
        {Kind::Selector, {-1, 0, 8, 7}, {{0, 3}, {0, 5}}, {{6, 3}}},
        {Kind::FloatMult, {-1, 0, 6, 4}, {{0, 1}, {0, 3}}, {{4, 2}}},
        {Kind::FloatSelect, {-1, 0, 6, 6}, {{0, 1}, {0, 3}, {0, 5}}, {{4, 2}}},
        {Kind::Sin, {-1, 0, 7, 4}, {{0, 2}}, {{5, 2}}},
        {Kind::PolySine, {-1, 0, 7, 2}, {{0, 1}}, {{5, 1}}},
        {Kind::PitchToFreq, {-1, 0, 7, 4}, {{0, 2}}, {{5, 2}}},
        {Kind::RuleAction, {-1, 0, 8, 6}, {{0, 1}}, {{6, 1}, {6, 3}, {6, 5}}},
        {Kind::PolyToMono, {-1, 0, 6, 4}, {{0, 1}}, {{4, 1}, {4, 3}}},
        {Kind::Boolean, {-1, -1, 10, 4}, {{0, 1}}, {{8, 1}}},
        {Kind::FloatVariable, {-1, -1, 14, 4}, {{0, 1}}, {{12, 1}}},
        {Kind::StringInPort, {0, 0, 8, 2}, {}, {{7, 1}}},
        {Kind::StringOutPort, {-1, 0, 8, 2}, {{0, 1}}, {}},
        {Kind::Module, {-1, -2, 9, 4}, {}, {}},
        {Kind::PolyDisplay, {-1, 0, 18, 8}, {{0, 3}}, {{16, 3}, {16, 5}}},
        {Kind::Reference, {-1, 0, 8, 5}, {{0, 1}, {0, 3}}, {{6, 3}}},
        {Kind::MidiIn, {-1, 0, 16, 5}, {}, {{12, 3}}},
        {Kind::IndexSelector, {-1, 0, 14, 7}, {{0, 3}, {0, 5}, {0, 7}}, {{12, 3}, {12, 5}}},
    };
    for (const auto& [kind, bounds, inputs, outputs] : cases) {
        const CSymbol& symbol = *GetSymbol(kind);
        SCOPED_TRACE(symbol.GetIdentifier());
        EXPECT_EQ(symbol.GetBounds(), bounds);
        EXPECT_EQ(Places(symbol.GetInputs()), inputs);
        EXPECT_EQ(Places(symbol.GetOutputs()), outputs);
    }
}

TEST(Symbols, NoneLacksItsArtwork)
{
    for (const CSymbol* symbol : GetAllSymbols()) {
        SCOPED_TRACE(symbol->GetIdentifier());
        EXPECT_FALSE(symbol->GetBounds().IsEmpty());
        for (const Pin& pin : symbol->GetInputs())
            EXPECT_GT(pin.y, 0);
        for (const Pin& pin : symbol->GetOutputs())
            EXPECT_GT(pin.x, 0);
    }
}

TEST(Symbols, KeepAPinsLabelApartFromItsText)
{
    const auto inputs = GetSymbol(Kind::CounterAdvanced)->GetInputs();
    EXPECT_EQ(inputs[4].label, "Type");
    EXPECT_EQ(inputs[4].text, "0=Up 1=Down 2=UpDown");
    EXPECT_EQ(GetSymbol(Kind::SunburstGradient)->GetInputs()[5].label, "cen x");

    const Pin& numerator = GetSymbol(Kind::FloatDivide)->GetInputs()[0];
    EXPECT_EQ(numerator.label, "");
    EXPECT_EQ(numerator.text, "Numerator");
}

TEST(Symbols, KeepTheirNamesApart)
{
    const auto names = [](Kind kind) {
        const CSymbol& symbol = *GetSymbol(kind);
        return std::array{symbol.GetName(), symbol.GetDisplayName(), symbol.GetClassName()};
    };
    EXPECT_THAT(names(Kind::FloatMult), ElementsAre("", "Float Mult", "CInstFloatMult"));
    EXPECT_THAT(names(Kind::MidiOutSelect), ElementsAre("MIDI Out", "MIDI Out Select", "CInstMidiOutSelect"));
    EXPECT_THAT(names(Kind::LeftMouseButton), ElementsAre("LMouse", "", ""));
}

TEST(Symbols, AnswerForTagsTypesAndEditAreas)
{
    const CSymbol& sine = *GetSymbol(Kind::Sine);
    EXPECT_TRUE(sine.HasTag(Tag::Released) && sine.HasTag(Tag::Low) && sine.HasTag(Tag::Oscillator));
    EXPECT_FALSE(sine.HasTag(Tag::Superseded) || sine.HasTag(Tag::Wave));
    EXPECT_TRUE(GetSymbol(Kind::WaveRead)->HasTag(Tag::Wave)); // beyond the first 32 bits

    const CSymbol& polyToMono = *GetSymbol(Kind::PolyToMono);
    EXPECT_TRUE(polyToMono.HasConnectorType(ConnectorType::Poly) && polyToMono.HasConnectorType(ConnectorType::String));
    EXPECT_FALSE(polyToMono.HasConnectorType(ConnectorType::Float));

    EXPECT_EQ(GetSymbol(Kind::Float)->GetEditArea(), (Rect{1, 0, 10, 2}));
    EXPECT_EQ(GetSymbol(Kind::Boolean)->GetEditArea(), (Rect{1, 0, 6, 2}));
    EXPECT_EQ(GetSymbol(Kind::Code)->GetEditArea(), (Rect{2, 2, 32, 38}));
    EXPECT_EQ(sine.GetEditArea(), std::nullopt);
}

TEST(ConnectorTypes, AreCheckedWhenTheyComeFromAFile)
{
    EXPECT_EQ(ToConnectorType(48), ConnectorType::Mono4Double);
    EXPECT_EQ(FindConnTypeName("Mono"), ToConnectorType(6));
    EXPECT_EQ(FindConnTypeName("poly"), ConnectorType::None);

    for (const int code : {INT32_MIN, -1, 0, 49, 100}) {
        const auto type = static_cast<ConnectorType>(code);
        EXPECT_EQ(ToConnectorType(code), std::nullopt);
        EXPECT_EQ(GetConnTypeName(type), "");
    }
}
