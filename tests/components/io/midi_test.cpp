#include "io_fixture.h"
#include "model/host.h"
#include "model/messages/midi_message.h"
#include "platform/text/text.h"
#include "platform/threads/timer.h"
#include "support/time_limit.h"

namespace {

constexpr int16_t kOn = MidiMessage::kNoteOn, kOff = MidiMessage::kNoteOff;

struct Midi : IoTest {
    /// A component that hears the keys.
    Ingredient Add(Kind kind) { return Ingredient(keys) >> root.Add(kind); }
    void Play(const MidiMessage& message) { keys.Out(0).Midi(synth.NewTriggerId(), message); }

    void Listen(Ingredient source)
    {
        Probe& ear = Probe::AddTo(*root, {ConnectorType::Midi}, {});
        source >> Ingredient(ear);
        ear.onMidi = [this](const MidiMessage& heard) {
            Note(Format("%X %d %d %d", heard.status, heard.channel, heard.data1, heard.data2));
        };
    }

    Probe& keys = Probe::AddTo(*root, {}, {ConnectorType::Midi});
};

TEST_F(Midi, FiltersPassWhatMatchesAndEndItsNotesWhenTheyGo)
{
    const std::tuple<Kind, const char*, MidiMessage> filters[] = {
        {Kind::MidiChannelFilter, "2", {kOn, 3, 60, 100}},
        {Kind::NoteEqual, "60", {kOn, 2, 61, 100}},
        {Kind::MidiFilterPort, "-1", {kOn, 2, 60, 100, {}, 0}},
    };
    for (const auto& [kind, wanted, other] : filters) {
        const auto filter = Add(kind);
        Feed(filter[1], Kind::Int, wanted);
        Listen(filter);
        Play(other);
        Play({kOn, 2, 60, 100});
        root->Contents().DeleteInst(*filter);
        EXPECT_THAT(TakeNotes(), ElementsAre("90 2 60 100", "80 2 60 0")) << wanted;
    }
}

TEST_F(Midi, ANoteThatAFilterHasLetBeginEndsWhateverIsTurnedMeanwhile)
{
    const std::tuple<Kind, const char*, const char*> filters[] = {
        {Kind::MidiChannelFilter, "1", "2"}, {Kind::NoteEqual, "60", "61"}, {Kind::MidiFilterPort, "-1", "0"}};
    for (const auto& [kind, before, after] : filters) {
        const auto filter = Add(kind), number = Feed(filter[1], Kind::Int, before);
        Listen(filter);
        Play({kOn, 1, 60, 100});
        number.Holding(after);
        Play({kOn, 1, 60, 90});
        Play({kOff, 1, 60, 0, {}, 5}); // of another keyboard
        Play({kOff, 1, 60, 0});
        Play({kOff, 1, 60, 0});
        EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "80 1 60 0")) << filter->GetName();
    }
}

TEST_F(Midi, ANoteEndsWhereItHasBegunThoughSelectorsSwitchMeanwhile)
{
    const auto spread = root.Add(Kind::Multiplexer), gather = root.Add(Kind::Selector);
    const auto index = Feed(spread[0], Kind::Int, "0");
    index >> gather[0];
    Ingredient(keys) >> spread[1];
    spread >> gather[1];
    spread[1] >> Ingredient(Probe::AddTo(*root, {ConnectorType::Midi}, {}));
    Ingredient(Probe::AddTo(*root, {}, {ConnectorType::Midi})) >> gather[2];
    Listen(gather);
    Play({kOn, 1, 60, 100});
    index.Holding(1);
    Play({kOn, 1, 61, 100});
    Play({kOff, 1, 61, 0});
    Play({kOff, 1, 60, 0});
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "80 1 60 0"));
}

TEST_F(Midi, ANoteThatOneComponentBeginsAndAnotherEndsAlsoEndsWithItsKey)
{
    const auto way = Add(Kind::MidiChannelFilter), split = way >> root.Add(Kind::MidiSplitter);
    Feed(way[1], Kind::Int, "1");
    for (const int status : {kOn, kOff}) {
        const auto event = root.Add(Kind::MidiEvent), isThis = root.Add(Kind::IntEquals),
                   gate = root.Add(Kind::TriggerSwitch);
        Feed(event[0], Kind::Int, std::to_string(status));
        for (const int of : {1, 2, 3})
            split[of] >> event[of];
        split >> isThis;
        Feed(isThis[1], Kind::Int, std::to_string(status));
        split[4] >> gate >> event[4];
        isThis >> gate[1];
        Listen(event);
    }
    Play({kOn, 1, 60, 100});
    root->Contents().DeleteInst(*way);
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "80 1 60 0"));
}

TEST_F(Midi, TheEndOfANoteFindsItsWayThroughPorts)
{
    const auto stamp = Add(Kind::MidiSetPort), filter = stamp >> root.Add(Kind::MidiFilterPort);
    const auto port = Feed(stamp["Port"], Kind::Int, "7");
    Feed(filter["Port"], Kind::Int, "7");
    Listen(filter);
    Watch(Add(Kind::MidiGetPort)); // on a later link, it sees the stamp too
    Play({kOn, 1, 60, 100});
    port.Holding("8");
    Play({kOff, 1, 60, 0});
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "7", "80 1 60 0", "7"));
    port.Holding("7");
    Play({kOn, 1, 60, 100});
    root->Contents().DeleteInst(*port);
    Play({kOff, 1, 60, 0});
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "7", "80 1 60 0", "7"));
    Feed(stamp["Port"], Kind::Int, "7");
    Play({kOn, 1, 60, 100});
    root->Contents().DeleteInst(*stamp);
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "7", "80 1 60 0"));
}

TEST_F(Midi, AChordIsAHundredNotes)
{
    const auto chord = Add(Kind::MidiChord);
    Listen(chord);
    Play({MidiMessage::kControlChange, 1, 1, 1});
    Play({kOn, 5, 60, 90});
    root->Contents().DeleteInst(*chord);
    const StringArray heard = TakeNotes();
    ASSERT_EQ(heard.size(), 200u);
    EXPECT_THAT((StringArray{heard[0], heard[99], heard[199]}), ElementsAre("90 5 10 90", "90 5 109 90", "80 5 109 0"));
}

TEST_F(Midi, AChordOfAChordTakesUnderASecondHoweverManyKeysAreHeld)
{
    const auto chord = Add(Kind::MidiChord);
    for (int ear = 0; ear < 200; ++ear)
        chord >> Ingredient(Probe::AddTo(*root, {ConnectorType::Midi}, {}));
    Listen(chord >> root.Add(Kind::MidiChord));
    const std::clock_t start = std::clock();
    for (const int16_t channel : {1, 2})
        Play({kOn, channel, 60, 100});
    EXPECT_LT(std::clock() - start, kASecondOfWork);
}

TEST_F(Midi, ALoopBehindTwoChordsTakesUnderASecond)
{
    const auto last = Add(Kind::MidiChord) >> root.Add(Kind::MidiChord) >> root.Add(Kind::MidiChord);
    for (int ear = 0; ear < 10; ++ear)
        last >> Ingredient(Probe::AddTo(*root, {ConnectorType::Midi}, {}));
    last >> last;
    const std::clock_t start = std::clock();
    Play({kOn, 1, 60, 100});
    EXPECT_LT(std::clock() - start, kASecondOfWork);
}

TEST_F(Midi, KeysThatAreLostBeforeALoopOfChordsAllEndAtOnce)
{
    const auto first = Add(Kind::MidiChord);
    const auto second = first >> root.Add(Kind::MidiChord), third = second >> root.Add(Kind::MidiChord);
    for (const auto& chord : {second, third})
        chord >> chord;
    std::map<int, int> held;
    Probe& ear = Probe::AddTo(*root, {ConnectorType::Midi}, {});
    first >> Ingredient(ear);
    third >> Ingredient(ear);
    ear.onMidi = [&](const MidiMessage& heard) { held[heard.data1] = heard.IsPress(); };
    for (const int16_t channel : {1, 2, 3})
        Play({kOn, channel, 60, 100});
    EXPECT_EQ(held.size(), 100u);
    const std::clock_t start = std::clock();
    root->Contents().DeleteInst(*first);
    EXPECT_LT(std::clock() - start, kASecondOfWork);
    EXPECT_THAT(held, testing::Each(testing::Pair(testing::_, 0)));
}

TEST_F(Midi, ABufferHoldsMessagesUntilItIsFlushed)
{
    const auto buffer = Add(Kind::MidiBuffer);
    Listen(buffer);
    Watch(buffer[1], "done");
    Play({kOn, 1, 59, 100});
    Fire(buffer["Clear"]);
    Play({kOn, 1, 60, 100});
    Fire(buffer["Flush"]);
    Fire(buffer["Flush"]);
    Play({kOff, 1, 60, 64});
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 60 100", "done", "done"));
    root->Contents().DeleteInst(*buffer);
    EXPECT_THAT(TakeNotes(), testing::Contains("80 1 60 0"));
}

TEST_F(Midi, NotesOverlapAndEndInTimeOrWithTheirModule)
{
    SimulatedTime time;
    const Recipe module = root.Module();
    const auto event = module.Add(Kind::NoteEvent);
    event >> module.Output(ConnectorType::Midi);
    Listen(module);
    Fire(event["Send"]);
    time.Advance(std::chrono::milliseconds(300));
    Feed(event["Note"], Kind::Int, "70");
    Fire(event["Send"]);
    time.Advance(std::chrono::milliseconds(199));
    EXPECT_THAT(TakeNotes(), ElementsAre("90 1 64 127", "90 1 70 127"));
    time.Advance(std::chrono::milliseconds(1));
    EXPECT_THAT(TakeNotes(), ElementsAre("80 1 64 0"));
    root->Contents().DeleteInst(*module);
    time.Advance(std::chrono::seconds(1));
    EXPECT_THAT(TakeNotes(), ElementsAre("80 1 70 0"));
}

TEST_F(Midi, MonoFollowsTheLastKeyThatIsHeld)
{
    const auto mono = Add(Kind::MidiMono);
    Watch(mono);
    for (const auto& [note, velocity] : std::initializer_list<std::pair<int16_t, int16_t>>{
             {60, 1}, {69, 1}, {60, 1}, {999, 1}, {50, 0}, {999, 0}, {60, 0}, {69, 0}}) {
        Play({kOn, 1, note, velocity});
        EXPECT_LT(mono[2].Output().GetFloat(0), 1);
    }
    EXPECT_THAT(TakeNotes(), ElementsAre("60", "69", "999", "69", "69", "69"));
    EXPECT_EQ(TextOf(mono[1]), "0");
    EXPECT_FLOAT_EQ(mono[2].Output().GetFloat(0) * 22'050, 440);
}

TEST_F(Midi, ControllersTellWhatIsNew)
{
    const auto wheel = Add(Kind::MidiControlChange);
    Feed(wheel[1], Kind::Int, "1");
    Watch(wheel);
    Watch(wheel[1], "heard");
    Watch(Add(Kind::MidiPitchBend));
    Watch(Add(Kind::MidiAftertouch));
    for (int twice = 0; twice < 2; ++twice) {
        Play({MidiMessage::kControlChange, 1, 2, 5});
        Play({MidiMessage::kControlChange, 1, 1, 6});
        Play({MidiMessage::kPitchBend, 1, 0, 64});
        Play({MidiMessage::kChannelPressure, 1, 7});
    }
    Play({MidiMessage::kPitchBend, 1, 127, 127});
    EXPECT_THAT(TakeNotes(), ElementsAre("6", "heard", "7", "heard", "16383"));
}

TEST_F(Midi, NamesBecomeNotes)
{
    const auto note = root.Add(Kind::NoteToInt), name = Feed(note, Kind::String, "");
    Watch(note);
    for (const char* text : {"a4", "C-1", "G", " E5 ", "C#4", "Bb3", "bb", "Cb", "C9", "H4", "C#45"})
        name.Holding(text);
    EXPECT_THAT(TakeNotes(), ElementsAre("69", "24", "0", "76", "61", "58", "10", "-1", "0", "60", "61"));
}

TEST_F(Midi, SystemExclusiveMessagesAreTexts)
{
    const auto sender = root.Add(Kind::StringToSysex), text = Feed(sender, Kind::String, "");
    const auto receiver = sender >> root.Add(Kind::SysexToString);
    for (const auto& [given, sent] : {std::pair{"F07E7f0601F7", "F07E7F0601F7"},
                                      {"F0437F", "F043F7"},
                                      {"00FF12zz5 009", "F07F121205F7"},
                                      {"F0F", "F07F121205F7"}}) { // too short to be sent
        text.Holding(given);
        Fire(sender[1]);
        EXPECT_EQ(TextOf(receiver), sent);
    }
}

TEST_F(Midi, XmidiOutPlaysOnThePluginsHost)
{
    struct Studio : Host {
        Type GetType() const override { return Type::Vst; }
        void SendMidi(const MidiMessage& message) override { statuses.push_back(message.status); }
        std::vector<int> statuses;
    } host;
    const HostScope hosted(host);
    const auto out = Add(Kind::ExternalMidiOut);
    Play({.sysEx = FromHex("F0 01 F7")});
    Play({kOn, 1, 60, 100});
    root->Contents().DeleteInst(*out);
    EXPECT_THAT(host.statuses, ElementsAre(kOn, kOff));
}

} // namespace
