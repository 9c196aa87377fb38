/// The code component in a schematic: its connectors, its sound and its events.

#include "asm/running/loop_watch.h"
#include "code/code_edit.h"
#include "engine/offline/offline_player.h"
#include "model/messages/midi_message.h"
#include "model/wiring/link.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;

namespace {

constexpr double kFourSamples = 4.0 / CSynth::kDefaultSampleRate;

template <class Side>
std::vector<std::pair<std::string, ConnectorType>> Describe(const std::vector<std::unique_ptr<Side>>& connectors)
{
    std::vector<std::pair<std::string, ConnectorType>> described;
    for (const auto& connector : connectors)
        described.emplace_back(connector->GetName(), connector->GetType());
    return described;
}

class CodeEdit : public SchematicTest {
protected:
    using enum ConnectorType;

    Ingredient AddCode(const std::string& text) { return root.Add(Kind::Code).Holding(text); }

    Ingredient Consumer(ConnectorType type)
    {
        Probe& probe = Probe::AddTo(*root, {type}, {});
        probe.demands = type;
        return Ingredient(probe);
    }
};

} // namespace

TEST_F(CodeEdit, TheKindChoosesTheLanguage)
{
    const std::pair<Kind, std::string> texts[] = {
        {Kind::Assembler, "memin a;"}, {Kind::Code, "float x, y; streamin a;"}, {Kind::Events, "floatin a;"}};
    for (const Kind kind : {Kind::Assembler, Kind::CodeGraphEdit, Kind::Code, Kind::Events})
        for (const auto& [language, text] : texts)
            EXPECT_EQ(root.Add(kind).Holding(text)->InputCount(), kind == language ? 1 : 0) << text;
}

// Connectors

TEST_F(CodeEdit, DeclarationsBecomeConnectors)
{
    const auto code = AddCode("streamin a; polyboolin gate; streamboolin mask; streamout b; monoout c; b = a;");
    EXPECT_THAT(Describe(code->Inputs()),
                ElementsAre(Pair("a", Stream), Pair("gate", PolyBoolean), Pair("mask", StreamBoolean)));
    EXPECT_THAT(Describe(code->Outputs()), ElementsAre(Pair("", String), Pair("b", Stream), Pair("c", Mono)));
    EXPECT_THAT(code->Out(0).GetString(0), HasSubstr("movaps b,xmm0;"));

    code.Sized({30, 1});
    EXPECT_EQ(code->In(2).GetPinOffset(), (Point{0, 7}));
    EXPECT_EQ(code->Out(2).GetPinOffset(), (Point{28, 5}));
    EXPECT_EQ(code->GetRect(1).height, 10);
}

TEST_F(CodeEdit, StreamsTakeTheTypeOfTheirConsumer)
{
    const auto source = AddCode("streamout s;");
    const auto code = AddCode("streamin a; streamboolin mask; streamout b;");
    source["s"] >> code["a"];
    code["b"] >> code["a"];
    code["b"] >> Consumer(Mono);
    EXPECT_THAT(Describe(code->Inputs()), ElementsAre(Pair("a", Mono), Pair("mask", MonoBoolean)));

    code.Holding("streamin x; streamout y; streamboolout more;");
    EXPECT_THAT(Describe(code->Outputs()), ElementsAre(Pair("", String), Pair("y", Mono), Pair("more", MonoBoolean)));
    EXPECT_EQ(source->Out(1).GetType(), Mono);

    code.Holding("polyin x; polyout y;");
    EXPECT_EQ(source->Out(1).GetType(), Poly);
}

TEST_F(CodeEdit, AConnectorStaysWhileItHasLinksAndReturnsWithThem)
{
    const auto first = AddCode("streamout a; streamout b; streamout c;");
    const auto second = AddCode("streamin a; streamin b; streamin c;");
    first["b"] >> second["b"];
    const auto counts = [&] { return std::pair(first->OutputCount() - 1, second->InputCount()); };

    first.Holding("");
    second.Holding("");
    EXPECT_EQ(counts(), std::pair(2, 2));
    EXPECT_EQ(first->Out(2).GetType(), Template);
    EXPECT_EQ(second->In(1).GetType(), Template);
    EXPECT_TRUE(Reloaded()->Root().Insts()[1]->In(1).IsLinked());

    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*second);
    EXPECT_EQ(counts().first, 0);
    linked.Return();
    EXPECT_EQ(counts(), std::pair(2, 2));
    ASSERT_TRUE(second->In(1).IsLinked());
    EXPECT_EQ(&second->In(1).Links().front()->Start(), &first->Out(2));
}

// Sound

TEST_F(CodeEdit, ANewTextIsHeardAtOnce)
{
    const auto half = root.Add(Kind::Assembler).Holding("streamout s; float h=0.5; movaps xmm0,h; movaps s,xmm0;");
    const auto code = AddCode("streamin a; streamout b; float s; s = a*0.5 + s*0.5; b = s;");
    half["s"] >> code["a"];
    code["b"] >> root.Output(Mono);

    OfflinePlayer player(synth);
    EXPECT_THAT(player.Play(kFourSamples).Channel(0), ElementsAre(0.25, 0.375, 0.4375, 0.46875));

    code.Holding("streamin input; streamout output; float index=0.25; output = input + index; oops");
    EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0.75);

    code.Holding("streamin a; streamout b; loop(100000000){ b = a; }");
    EXPECT_THAT(TakeMessages(), ElementsAre("The code will not be run: line 1: this loop would take longer than an "
                                            "audio buffer lasts."));
    EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0);
    EXPECT_TRUE(code->In(0).IsLinked());
}

TEST_F(CodeEdit, AssemblerCodeThatWouldLoseItsReturnAddressDoesNotRun)
{
    const std::string head = "streamout s; float h=0.5; movaps xmm0,h; movaps s,xmm0;";
    const auto code = root.Add(Kind::Assembler, {}, "EQ").Holding(head);
    code["s"] >> root.Output(Mono);
    OfflinePlayer player(synth);

    code.Holding(head + "\n\npush eax;\npush ebx; pop ebx;");
    EXPECT_THAT(TakeMessages(),
                ElementsAre("The code \"EQ\" will not be run: line 3: there are pushes and pops that don't match."));

    for (const char* rest : {"push eax;", "stage 0; pop ebx;", "push eax; a typo; pop eax;",
                             "push eax; cmp eax,ebx; jnz on; push eax; on:", "stage 0; push eax; stage 1; pop eax;"}) {
        code.Holding(head + rest);
        EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("pushes and pops"))) << rest;
        EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0) << rest;
    }
    for (const char* rest :
         {"push eax; cmp eax,0; jz b; pop eax; jnz e; b: pop eax; e:", "stage 2; push eax; stage 3; pop eax;"}) {
        code.Holding(head + rest);
        EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("is run, but"))) << rest;
        EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0.5) << rest;
    }
    for (const char* rest : {"push eax; pop ebx;", "pop ebp; ret;"}) {
        code.Holding(head + rest);
        EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0.5) << rest;
    }
}

TEST_F(CodeEdit, WhatAssemblerCodeLeavesInRegistersDisturbsNoOtherComponent)
{
    const std::string head = "streamin a; streamout b; int seven=7; movaps xmm0,a; movaps b,xmm0;";
    const auto pitch = (root.Input(Midi) >> root.Add(Kind::MidiToPoly))["Pitch"];
    const auto inVoice = root.Add(Kind::Assembler), inMono = root.Add(Kind::Assembler);
    const auto besideNeighbour = [&](const Ingredient& assembler, const LinkEnd& source) {
        const auto neighbour = AddCode("streamin a; streamout b; float n; hop(2) { n = n + 1; } b = a + sin1(n/64);");
        assembler.Holding(head);
        source >> assembler["a"];
        assembler["b"] >> neighbour["a"];
        return neighbour["b"];
    };
    const auto voices = besideNeighbour(inVoice, pitch) >> root.Add(Kind::PolyToMono);
    besideNeighbour(inMono, voices) >> root.Output(Mono);

    const auto play = [&] {
        return OfflinePlayer(synth).Play(0.001, std::vector<TimedMidi>{{0, {0x90, 60, 100}}}).Channel(0).back();
    };
    const float undisturbed = play();
    for (const char* rest :
         {"mov ebx,7;", "mov eax,1; mov ecx,eax;", "mov edi,seven[0];", "push eax; pop ebp;",
          "mov edi,seven[0]; mov ebp,seven[0];", "fld a[0]; fst b[0];", "fld1; stage 2; fstp b[1];", "mov ebp,edi;"}) {
        inVoice.Holding(head + rest);
        inMono.Holding(head + rest);
        EXPECT_EQ(play(), undisturbed) << rest;
    }
}

TEST_F(CodeEdit, CodeThatNeverEndsIsLeftOutAndAllElseGoesOn)
{
    const ScopedValue hurry = WithPatience(1ms);
    const auto voice = (root.Input(Midi) >> root.Add(Kind::MidiToPoly))["Pitch"] >> root.Add(Kind::StreamAdd);
    const auto mono = AddCode("streamout s; s = 0.5;")["s"] >> root.Add(Kind::StreamAdd);
    const auto analyser = root.Add(Kind::SignalAnalyser);
    voice >> root.Add(Kind::PolyToMono) >> root.Output(Mono);
    mono >> root.Output(Mono);
    OfflinePlayer player(synth, {.outputs = 2});
    const auto play = [&](uint8_t status) {
        const Wave sound = player.Play(0.01, std::vector<TimedMidi>{{0, {status, 60, 100}}});
        return std::pair(sound.Channel(0).back(), sound.Channel(1).back());
    };

    for (const LinkEnd& place : {voice[1], mono[1], analyser[0]}) {
        for (const std::string stage : {"", "stage 0;"}) {
            const auto code = root.Add(Kind::Assembler, {}, "Again");
            code.Holding("streamout s;\n" + stage + "again: mov eax,0; cmp eax,0; jz again;");
            code["s"] >> place;
            synth.Compile();
            play(0x90);
            EXPECT_THAT(TakeMessages(),
                        ElementsAre("The code \"Again\" is no longer run: line 2: there are loops that never end."));
            EXPECT_EQ(play(0x90), std::pair(60.0f, 0.5f));

            code.Holding("streamout s; float one=1; movaps xmm0,one; movaps s,xmm0;");
            const auto [voices, rest] = play(0x90);
            EXPECT_EQ(voices + rest, 60.5 + (place.owner.operator->() != analyser.operator->()));
            play(0x80);
            root->Contents().DeleteInst(*code);
        }
    }
}

TEST_F(CodeEdit, AssigningToAnUnlinkedInputReachesNobodyElse)
{
    const auto writer = AddCode("streamin unlinked; streamout b; unlinked = 0.25; b = unlinked;");
    const auto reader = AddCode("streamin a; streamin unlinked; streamout b; b = a + unlinked;");
    writer["b"] >> reader["a"];
    reader["b"] >> root.Output(Mono);
    EXPECT_THAT(OfflinePlayer(synth).Play(kFourSamples).Channel(0), Each(0.25));
}

TEST_F(CodeEdit, AssigningToALinkedInputReachesNobodyElse)
{
    const auto source = AddCode("streamout s; s = 0.5;");
    const std::pair<Kind, std::string> texts[] = {
        {Kind::Code, "streamin a; streamout b; a = a*0.5; b = a;"},
        {Kind::Assembler, "streamin a; streamout b; movaps xmm0,a; mulps xmm0,a; movaps a,xmm0; movaps b,xmm0;"},
        {Kind::Code, "streamin a; streamout b; float c; stage(0){ a = a + 1; c = a; } stage(2){ a = a/2; b = a; }"},
    };
    for (const auto& [kind, text] : texts) {
        const auto writer = root.Add(kind).Holding(text);
        source["s"] >> writer["a"];
        writer["b"] >> root.Output(Mono);
    }
    source["s"] >> root.Output(Mono);
    const Wave sound = OfflinePlayer(synth, {.outputs = 4}).Play(kFourSamples);
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_THAT(sound.Channel(channel), Each(0.25));
    EXPECT_THAT(sound.Channel(3), Each(0.5));
}

TEST_F(CodeEdit, WhatIsWrongWithATextIsToldOnTheComponent)
{
    const std::tuple<Kind, std::string, std::string> cases[] = {
        {Kind::Code, "streamout b;\n\nb = c;", "line 3: \"c\" isn't declared"},
        {Kind::Code, "streamout b; hop(3){ b = 1; }", "first sample only"},
        {Kind::Code, "streamin b;\nstreamout b; b = b;", "line 2: \"b\" is declared twice"},
        {Kind::Code, "float a = 1, a = 2;", "\"a\" is declared twice"},
        {Kind::Code, "streamin a; float a = 1; a = “1”;", "before \"“\""},
        {Kind::Code, "streamin a; streamout b;\nb = a*(a > 0);", "line 2: \"*\" can't use a comparison"},
        {Kind::Code, "streamin a; streamout b; b = a & (a - 0.4 > 0);", "\"-\" can't use a comparison"},
        {Kind::Code, "streamin a; streamboolin on; float c; c = on; c = a + c;", "\"+\" can't use a comparison"},
        {Kind::Code, "streamboolin a; streamout b; float a[2]; a[0] = 1; b = a + 1;", "\"+\" can't use a comparison"},
        {Kind::Assembler, "streamout b;\nfld b;", "line 2: \"fld b;\" is not understood"},
        {Kind::Assembler, "streamout b; jz off;", "\"off\""},
        {Kind::Events, "floatin my_in;", "only letters and digits"},
        {Kind::Events, "midiin a;", "\"floatin\""},
        {Kind::Events, "floatin a; floatout b;\na.trigger(){ b = 2*3; }", "line 2: "},
        {Kind::Events, "floatin a; a.midievent(status, channel, data1, data2){}\na.trigger(){}",
         "line 2: \"a\" serves"},
        {Kind::Events, "floatin a; floatout b; a.trigger(){ b = 1;\nb.midievent(noteon); }", "line 2: \"b\" serves"},
    };
    for (const auto& [kind, text, complaint] : cases) {
        const auto code = root.Add(kind).Holding(text);
        EXPECT_THAT(code->GetHelp(), HasSubstr(complaint));
        code.Holding("");
        EXPECT_THAT(code->GetHelp(), Not(HasSubstr("line")));
    }
}

TEST_F(CodeEdit, AnInputThatIsNoLongerDeclaredLeavesItsSourceAStream)
{
    const auto voices = root.Input(Midi) >> root.Add(Kind::MidiToPoly);
    const auto pitch = voices["Pitch"] >> root.Add(Kind::StreamAdd);
    pitch >> root.Add(Kind::PolyToMono) >> root.Output(Mono);
    const auto code = pitch >> AddCode("streamin a;");
    OfflinePlayer player(synth);

    code.Holding("streami");
    EXPECT_THAT(player.Play(kFourSamples, std::vector<TimedMidi>{{0, {0x90, 60, 100}}}).Channel(0), Each(60));
}

TEST_F(CodeEdit, EveryVoiceStartsAfresh)
{
    const auto voices = root.Add(Kind::MidiToPoly);
    const auto code = AddCode("streamin pitch; streamin unlinked; streamout b; float age, start, unlinked=9;"
                              "stage(0){ start = 0.125; } age = age + 1; unlinked = unlinked + 1;"
                              "b = start + (age + unlinked)/1024;");
    root.Input(Midi) >> voices >> code["pitch"];
    code["b"] >> root.Add(Kind::PolyToMono) >> root.Output(Mono);

    OfflinePlayer player(synth, {.bufferFrames = 4});
    const auto play = [&](Bytes message) {
        return player.Play(kFourSamples, std::vector<TimedMidi>{{0, message}}).Channel(0).front();
    };
    const float firstSample = 0.125f + 2.f / 1024, fifthSample = 0.125f + 10.f / 1024;
    EXPECT_EQ(play({0x90, 60, 100}), firstSample);
    EXPECT_EQ(play({0x90, 64, 100}), firstSample + fifthSample);
    play({0x80, 60, 0});
    play({0x80, 64, 0});
    EXPECT_EQ(player.Play(1000 * kFourSamples).Channel(0).back(), 0);
    EXPECT_EQ(play({0x90, 67, 100}), firstSample);
}

// Events

TEST_F(CodeEdit, EventCodeSetsItsOutputsAndSleepsWhileTheSoundGoesOn)
{
    const auto events = root.Add(Kind::Events);
    events.Holding("floatin go; floatout level;"
                   "go.trigger(){ level = 0.5; level.trigger(); sleep(); level = 0.25; level.trigger(); }");
    EXPECT_THAT(Describe(events->Inputs()), ElementsAre(Pair("go", Float)));
    EXPECT_THAT(events->Out(0).GetString(0), HasSubstr("***** go.trigger *****"));

    const auto code = AddCode("streamin a; streamout b; b = a;");
    events["level"] >> code["a"];
    code["b"] >> root.Output(Mono);

    const std::unique_ptr<CSynth> loaded = Reloaded();
    OfflinePlayer player(*loaded);
    EXPECT_EQ(player.Play(0.01).Channel(0).back(), 0);
    loaded->Root().Insts().front()->L2R_Trigger(loaded->NewTriggerId(), 0);
    EXPECT_EQ(player.Play(0.99).Channel(0).back(), 0.5);
    EXPECT_EQ(player.Play(0.02).Channel(0).back(), 0.25);
}

TEST_F(CodeEdit, EventCodeAnswersMidi)
{
    const auto sender = root.Add(Kind::Events);
    sender.Holding("floatin in; floatout out; in.midievent(status,channel,data1,data2){ out.midievent(noteoff); }");
    Probe &source = Probe::AddTo(*root, {}, {Midi}), &receiver = Probe::AddTo(*root, {Midi}, {});
    std::vector<std::array<int, 4>> heard;
    receiver.onMidi = [&](const MidiMessage& m) { heard.push_back({m.status, m.channel, m.data1, m.data2}); };
    Ingredient(source) >> sender["in"];
    sender["out"] >> Ingredient(receiver);

    source.Out(0).Midi(synth.NewTriggerId(), {MidiMessage::kControlChange, 1, 7, 7});
    source.Out(0).Midi(synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, 60, 90});
    EXPECT_THAT(heard, ElementsAre(ElementsAre(128, 0, 64, 100)));
}

TEST_F(CodeEdit, ANoteOfEventCodeEndsWithItsKeyThoughTheTextIsGone)
{
    const auto sender = root.Add(Kind::Events);
    sender.Holding("floatin in; floatout out; in.midievent(status,channel,data1,data2){ out.midievent(noteon); }");
    Probe &source = Probe::AddTo(*root, {}, {Midi}), &receiver = Probe::AddTo(*root, {Midi}, {});
    std::vector<int> heard;
    receiver.onMidi = [&](const MidiMessage& message) { heard.push_back(message.status); };
    Ingredient(source) >> sender["in"];
    sender["out"] >> Ingredient(receiver);
    source.Out(0).Midi(synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, 60, 90});
    sender.Holding("");
    source.Out(0).Midi(synth.NewTriggerId(), {MidiMessage::kNoteOff, 1, 60, 0});
    EXPECT_THAT(heard, ElementsAre(MidiMessage::kNoteOn, MidiMessage::kNoteOff));
}
