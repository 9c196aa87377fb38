#include "support/schematic.h"
#include "support/sound/voice_patch.h"
#include "support/time_limit.h"
#include "support/undo_point.h"

#include "model/wiring/can_link.h"

#include <gmock/gmock.h>

namespace {

using namespace testing;

class Matrix : public SchematicTest {
protected:
    LinkEnd SpareInput() const { return matrix[matrix->InputCount() - 1]; }
    LinkEnd SpareOutput() const { return matrix[matrix->OutputCount() - 1]; }

    Ingredient matrix = root.Add(Kind::ModulationMatrix);
    Ingredient text = root.Add(Kind::String);
};

TEST_F(Matrix, IsRoutedAnewWhileItsVoiceGoesOn)
{
    const VoicePatch patch(root);
    const Ingredient right = root.Add(Kind::PolyToMono), ramp = root.Add(Kind::RampLfo);
    const Ingredient envelope = patch.Envelope({.attack = 1, .decay = 1, .sustain = 1, .release = 100'000});
    patch.Float(1.0f / 64) >> ramp;
    text >> matrix;
    for (const LinkEnd& source : {patch.voices["Pitch"], patch.Float(100)[0], ramp[0], envelope[0]})
        source >> SpareInput();
    SpareOutput() >> patch.mix;
    SpareOutput() >> right >> patch.output[1];
    root.Finish();
    EXPECT_EQ(ramp->Out(0).GetType(), ConnectorType::Poly);
    patch.NoteOn(60);

    // The ramp only runs while it is routed.
    const std::tuple<const char*, float, float> cases[] = {
        {"1,1,2,0,0,1", 1.0f / 64, 160}, {"0,0,0,0", 120, 0},   {"0,1,1", 0, 60},
        {"-1,0,9,0,0,2,x,1", 0, 60},     {"2,1", 0, 2.0f / 64}, {"", 0, 0},
    };
    for (const auto& [routes, left, right] : cases) {
        text.Holding(routes);
        EXPECT_THAT(patch.output.As<TestOutput>().PlayStereo(4), ElementsAre(Each(left), Each(right))) << routes;
    }

    SpareOutput() >> root.Add(Kind::StreamAdd); // which leads nowhere
    root.Finish();
    for (const auto& [routes, isHeld] : {std::pair{"0,0", false}, {"3,0", true}, {"0,0,3,2", false}}) {
        text.Holding(routes);
        patch.NoteOn(60);
        patch.Play(16);
        patch.NoteOff(60);
        patch.Play(16);
        EXPECT_EQ(patch.HasProcesses(), isHeld) << routes;
    }
}

TEST_F(Matrix, AListingThatRoutesItAnewSetsOffNoEndOfRelinks)
{
    const Ingredient output = AddOwn<TestOutput>(root), listings = root.Add(Kind::Counter);
    root.Add(Kind::RampLfo) >> SpareInput();
    const LinkEnd routed = SpareOutput();
    // Each feeds the output and all the others, so a relink that forgets where it has been has many ways to go.
    std::vector<Ingredient> web;
    for (int count = 0; count < 4; ++count)
        web.push_back(root.Add(Kind::Delay));
    for (const Ingredient& delay : web) {
        routed >> delay[0];
        delay[0] >> output[0];
        for (const Ingredient& other : web)
            if (&other != &delay)
                delay[0] >> other[0];
    }
    output[0] >> listings["Inc"];
    listings >> matrix; // another text after each listing
    text >> matrix;
    root.Finish();

    const auto countListings = [&] { return listings->Out(0).GetInt(listings->NewTriggerId()); };
    const int before = countListings();
    const std::clock_t start = std::clock();
    text.Holding(",0,0");
    EXPECT_LT(std::clock() - start, kASecondOfWork);
    EXPECT_EQ(countListings() - before, 1);
}

TEST_F(Matrix, GrowsAndShrinksWithItsLinksAndIsSavedSo)
{
    text.Holding("1,0") >> matrix;
    const Ingredient first = root.Add(Kind::RampLfo), second = root.Add(Kind::RampLfo);
    first >> SpareInput();
    second >> SpareInput();
    SpareOutput() >> root.Add(Kind::Delay);
    const auto shapeOf = [](CInst& inst) {
        return std::tuple(inst.InputCount(), inst.OutputCount(), inst.In(inst.InputCount() - 2).GetType(),
                          inst.Inputs().back()->GetType());
    };
    const auto grown = std::tuple(4, 2, ConnectorType::Mono, ConnectorType::Template);
    EXPECT_EQ(shapeOf(*matrix), grown);
    EXPECT_EQ(shapeOf(*Reloaded()->Root().Insts().front()), grown);

    for (const Ingredient removed : {second, matrix}) {
        const UndoPoint whole(synth);
        root->Contents().RemoveInst(*removed);
        EXPECT_EQ(matrix->InputCount(), &*removed == &*second ? 3 : 4);
        whole.Return();
        EXPECT_EQ(shapeOf(*matrix), grown);
    }

    EXPECT_EQ(matrix->GetInput(5)->GetType(), ConnectorType::Stream);
    EXPECT_EQ(matrix->GetInput(INT32_MAX), nullptr);
    EXPECT_EQ(matrix->GetOutput(-1), nullptr);
    EXPECT_ANY_THROW(matrix.Record(39, 1'000'000, 0, ""));
}

TEST_F(Matrix, ASpareRefusesWhatIsNoSignal)
{
    for (const Kind kind : {Kind::StreamToDouble, Kind::StreamGreater, Kind::MidiEvent})
        EXPECT_NE(WhyNotLink(root.Add(kind)->Out(0), matrix->In(1)), "") << root->Insts().back()->GetName();
    EXPECT_NE(WhyNotLink(matrix->Out(0), root.Add(Kind::FrameToPoly)->In(0)), "");
}

} // namespace
