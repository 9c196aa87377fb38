#include "engine/devices/audio/asio_out.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/devices.h"
#include "engine/offline/offline_hardware.h"
#include "engine/streams/stream_engine.h"
#include "model/wiring/link.h"
#include "platform/files/settings.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using testing::ElementsAre;

/// Driver 0 has two outputs and runs at 48 kHz, driver 1 has four, driver 2 never starts. Every input hears 0.5.
struct Cards : Hardware {
    static Wave Halves()
    {
        Wave wave{48'000, 2, SampleType::Int16LSB, Bytes(400'000 * 4)};
        for (size_t i = 1; i < wave.data.size(); i += 2)
            wave.data[i] = 0x40;
        return wave;
    }

    std::vector<std::string> Names(DeviceKind kind) override
    {
        return kind == DeviceKind::Driver ? StringArray{"two", "four", "broken"} : StringArray{"speakers"};
    }
    std::unique_ptr<AudioDriver> MakeDriver(int id) override
    {
        return id == 0 ? two.MakeDriver(0) : id == 1 ? four.MakeDriver(0) : nullptr;
    }
    PcmError OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream) override
    {
        return two.OpenPcmStream(request, stream);
    }

    OfflineHardware two{{.sampleRate = 48'000, .bufferFrames = 512, .input = Halves()}};
    OfflineHardware four{{.outputs = 4}};
};

struct PluggedIn {
    Cards cards;
    HardwareScope scope{cards};
};

/// An ASIO In that feeds the left channel of both outputs.
struct AudioComponents : PluggedIn, SchematicTest {
    AudioComponents()
    {
        Ingredient(in) >> Ingredient(out);
        Ingredient(in) >> Ingredient(directSound);
    }

    AudioSelector& Add(Kind kind) { return root.Add(kind).As<AudioSelector>(); }
    float Heard() { return cards.two.PlayBuffer().Channel(0).back(); }
    std::vector<int> Selections() const { return {in.GetSelection(), out.GetSelection(), directSound.GetSelection()}; }

    std::vector<std::string> InputNames() const
    {
        std::vector<std::string> names;
        for (const auto& input : out.Inputs())
            names.push_back(input->GetName());
        return names;
    }

    AudioSelector& in = Add(Kind::AsioIn);
    AudioSelector& out = Add(Kind::AsioOut);
    AudioSelector& directSound = Add(Kind::DirectSoundOut);
    CInstCustomContents& contents = root->Contents();
};

TEST_F(AudioComponents, OneBackEndRunsAndTheSchematicTakesItsRate)
{
    in.ToggleOption(0);
    EXPECT_THAT(Selections(), ElementsAre(0, 0, -1));
    EXPECT_EQ(synth.GetSampleRate(), 48'000);
    EXPECT_EQ(Heard(), 0.5f);
    EXPECT_THAT(out.Out(0).GetString(synth.NewTriggerId()), testing::StartsWith("Buffer=512\r\nData Size="));

    directSound.ToggleOption(0);
    TakeDevices(synth);
    EXPECT_THAT(Selections(), ElementsAre(-1, -1, 0));
    EXPECT_EQ(synth.GetSampleRate(), 44'100);
    EXPECT_EQ(Heard(), 0.0f) << "the closed input still plays its last buffer";
    EXPECT_EQ(out.Out(0).GetString(synth.NewTriggerId()), "No audio code compiled");

    out.ToggleOption(1);
    EXPECT_THAT(Selections(), ElementsAre(1, 1, -1));
    cards.four = OfflineHardware({.sampleRate = 96'000});
    FollowDevices(synth);
    EXPECT_EQ(synth.GetSampleRate(), 96'000);
    out.ToggleOption(1);
    EXPECT_THAT(Selections(), ElementsAre(-1, -1, -1));
    EXPECT_EQ(StreamsOf(synth).GetRunningOutput(), nullptr);
}

TEST_F(AudioComponents, ADriverThatDoesNotStartIsLeftSelectedOnlyByAFile)
{
    out.ToggleOption(0);
    out.ToggleOption(2);
    EXPECT_THAT(Selections(), ElementsAre(-1, -1, -1));
    EXPECT_THAT(TakeMessages(), ElementsAre("The audio driver \"broken\" could not be started."));

    out.Select(2);
    const std::unique_ptr<CSynth> loaded = Reloaded();
    EXPECT_EQ(static_cast<AudioSelector&>(*loaded->Root().FindInstByKind(Kind::AsioOut)).GetSelection(), 2);
    TakeDevices(*loaded);
    EXPECT_EQ(TakeMessages().size(), 1u);
}

TEST_F(AudioComponents, ConnectorsFollowTheDriverAndNoLinkIsLost)
{
    const UndoPoint silent(synth);
    out.ToggleOption(1);
    EXPECT_THAT(InputNames(), ElementsAre("Out 1", "Out 2", "Out 3", "Out 4"));
    root->Connect(in.Out(1), out.In(3));

    out.ToggleOption(0);
    EXPECT_THAT(InputNames(), ElementsAre("Out 1", "Out 2", "*not applicable", "*not applicable"));
    EXPECT_EQ(out.In(3).GetType(), ConnectorType::Template);

    const UndoPoint linked(synth);
    contents.RemoveInst(in);
    EXPECT_EQ(out.InputCount(), 2);
    linked.Return();
    ASSERT_EQ(out.InputCount(), 4);
    contents.RemoveInst(out);
    linked.Return();
    ASSERT_TRUE(out.In(3).IsLinked());
    EXPECT_EQ(&out.In(3).Links().front()->Start(), &in.Out(1));
    EXPECT_EQ(Reloaded()->Root().Contents().Links().size(), 3u);

    silent.Return();
    EXPECT_EQ(out.InputCount(), 1);
}

TEST_F(AudioComponents, TheDriverRunsWhileEitherAsioComponentIsThere)
{
    const SynthAudio& audio = synth.Service<SynthAudio>();
    out.ToggleOption(0);
    const UndoPoint playing(synth);
    contents.RemoveInst(out);
    EXPECT_TRUE(AsioRunsFor(audio));
    EXPECT_EQ(Heard(), 0.0f);
    contents.RemoveInst(in);
    EXPECT_FALSE(AsioRunsFor(audio));

    playing.Return();
    EXPECT_EQ(Heard(), 0.5f);
    contents.DeleteInst(in);
    EXPECT_EQ(Heard(), 0.0f);
}

TEST_F(AudioComponents, ASecondOutputCanBeLinkedButPlaysOnlyOnceItIsSelected)
{
    out.ToggleOption(1);
    AudioSelector& second = Add(Kind::AsioOut);
    EXPECT_EQ(second.InputCount(), 4);
    out.ToggleOption(0);
    EXPECT_EQ(second.InputCount(), 2);
    EXPECT_FALSE(second.HasDevice());
    EXPECT_EQ(Heard(), 0.5f);
    second.ToggleOption(0);
    EXPECT_FALSE(out.HasDevice());
    EXPECT_EQ(Heard(), 0.0f);
}

TEST_F(AudioComponents, EveryInputHearsTheDriver)
{
    Ingredient(Add(Kind::AsioIn)) >> Ingredient(out);
    out.ToggleOption(0);
    EXPECT_EQ(Heard(), 1.0f);
}

TEST_F(AudioComponents, ALoadedSchematicTakesTheDeviceOnlyOnceItIsWhole)
{
    out.ToggleOption(0);
    GetAppSettings().fileCompression = false;
    const Bytes file = SaveModuleFile(synth.Root(), {});
    EXPECT_THROW(LoadModuleFile(ByteSpan(file).first(file.size() - 8), synth.Factory()), ArchiveError);
    EXPECT_TRUE(AsioRunsFor(synth.Service<SynthAudio>()));

    std::unique_ptr<CSynth> loaded = Reloaded();
    EXPECT_TRUE(AsioRunsFor(loaded->Service<SynthAudio>()));
    EXPECT_EQ(Heard(), 0.5f);
    loaded.reset();
    EXPECT_EQ(Heard(), 0.0f);
    TakeDevices(synth);
    EXPECT_EQ(Heard(), 0.5f);
}

TEST_F(AudioComponents, ABufferThatCannotHaveTheLockIsSilentAndDoesNotWait)
{
    out.ToggleOption(0);
    ASSERT_EQ(Heard(), 0.5f);
    const std::scoped_lock lock(synth.EngineLock());
    std::jthread([&] { EXPECT_EQ(Heard(), 0.0f); }).join();
}

TEST_F(AudioComponents, ABufferWaitsForALockThatIsSoonFree)
{
    cards.two = OfflineHardware({.sampleRate = 10, .input = Cards::Halves()}); // it would wait for seconds
    out.ToggleOption(0);
    std::unique_lock lock(synth.EngineLock());
    std::atomic<bool> begins = false;
    const std::jthread player([&] {
        begins = true;
        EXPECT_EQ(Heard(), 0.5f);
    });
    while (!begins)
        std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    lock.unlock();
}

TEST_F(AudioComponents, ANoteThatIsLongOnItsWayDoesNotHoldUpTheSound)
{
    out.ToggleOption(0);
    const std::scoped_lock lock(synth.AudioLock());
    std::jthread([&] { EXPECT_EQ(Heard(), 0.5f); }).join();
}

TEST_F(AudioComponents, TheCaptureRunsFromTheFirstSoundUntilItIsFull)
{
    out.ToggleOption(0);
    EXPECT_EQ(out.R2L_GetFloatArray(0, 0), nullptr);
    for (int buffer = 0; buffer < 190; ++buffer)
        cards.two.PlayBuffer();
    EXPECT_TRUE(*out.R2L_GetFloatArray(0, 0) == FloatArray(94'720, 0.5f));
    root.Finish();
    EXPECT_EQ(out.R2L_GetFloatArray(0, 0), nullptr);
}

} // namespace
