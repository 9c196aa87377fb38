/// WAV, wavetable and SFZ files: good ones, those of another program, and damaged ones.

#include "stream_bench.h"

#include "components/dsp/wave_files/sfz_text.h"
#include "platform/files/files.h"
#include "platform/text/text.h"
#include "support/copies.h"
#include "support/fixtures.h"
#include "support/sound/spectrum.h"
#include "support/sound/voice_patch.h"
#include "support/undo_point.h"

#include <fstream>
#include <numbers>
#include <random>

namespace {

using namespace testing;

enum Status { kEmpty, kLoading, kLoaded, kBadFile, kBadFormat };
constexpr int kStatusOutput = 4;

/// Two stereo frames of 16 bits, between an odd foreign chunk and a loop over both.
const Bytes kLoopedWave =
    FromHex("52494646 7A000000 57415645  4C495354 01000000 00 00"
            "666D7420 10000000 0100 0200 22560000 88580100 0400 1000  64617461 08000000 FF7F 0080 0100 FFFF"
            "736D706C 3C000000 00000000 00000000 00000000 3C000000 00000000 00000000 00000000 01000000 00000000"
            "  00000000 00000000 05000000 09000000 00000000 00000000");
const Bytes kWavetable = FromHex("76617774 02000000 0200 0000  0000803F 00000040 00004040 00008040");

class WaveFiles : public StreamBench {
protected:
    std::string Write(const std::string& name, ByteSpan bytes)
    {
        std::ofstream(folder / name, std::ios::binary) << AsText(bytes); // WriteFile would wait for the disk
        return folder / name;
    }
    /// Runs in the folder.
    void Sox(const std::string& arguments)
    {
        ASSERT_EQ(std::system(("cd " + folder.Path() + " && sox -V1 -D " + arguments).c_str()), 0) << arguments;
    }
    Samples ReadBySox(const std::string& name)
    {
        Sox(name + " -t f32 floats");
        const Bytes bytes = ReadFile(folder / "floats");
        const auto* floats = reinterpret_cast<const float*>(bytes.data());
        return {floats, floats + bytes.size() / sizeof(float)};
    }

    Ingredient Load(Kind kind, const std::string& path)
    {
        const Ingredient loader = root.Add(kind);
        Give(loader["Path"], path);
        Trigger(loader["Load"]);
        return loader;
    }

    ScratchFolder folder;
};

TEST_F(WaveFiles, ThoseOfAnotherProgramAreReadOrRefusedByTheirBits)
{
    const Ingredient wave = Load(Kind::WaveFile, folder / "a.wav");
    EXPECT_EQ(IntOf(wave, kStatusOutput), kBadFile);

    const std::pair<const char*, Status> cases[] = {
        {"-b 16 -c 2", kLoaded}, {"-b 8", kBadFormat}, {"-b 24 -c 3", kLoaded},
        {"-b 32", kBadFormat},   {"-b 24", kLoaded},   {"-e float -b 32", kBadFormat},
    };
    Samples expected;
    for (const auto& [options, status] : cases) {
        Sox(Format("-r 48000 -n %s a.wav synth 40001s sine 440 sine 1000 sine 50 vol 0.9", options));
        Trigger(wave["Load"]);
        EXPECT_EQ(IntOf(wave, kStatusOutput), status) << options;
        if (status == kLoaded)
            expected = ReadBySox("a.wav");
        const bool has16Bits = expected.size() == 2 * 40'001; // whose full scale is one step less here
        EXPECT_THAT(FloatsOf(MemOf(wave)), Pointwise(FloatNear(has16Bits ? 1.0 / 32'767 : 0), expected)) << options;
        EXPECT_EQ(IntOf(wave, 1), 48'000);
        EXPECT_EQ(IntOf(wave, 3), 40'001);
    }
    EXPECT_EQ(FloatsOf(MemOf(Ingredient(PastedCopy(*wave)))), FloatsOf(MemOf(wave)));
}

TEST_F(WaveFiles, AWaveIsFoundBesideTheSchematicAndKeptInIt)
{
    Write("a.wav", kLoopedWave);
    synth.SetFilePath(folder / "song.vlm");
    const Ingredient wave = Load(Kind::WaveFile, "a.wav"), copy(PastedCopy(*wave));
    Trigger(wave["Del"]);
    EXPECT_EQ(MemOf(wave), nullptr);
    EXPECT_EQ(IntOf(wave, kStatusOutput), kEmpty);

    EXPECT_THAT(FloatsOf(MemOf(copy)), ElementsAre(1, -32'768 / 32'767.0f, 1 / 32'767.0f, -1 / 32'767.0f));
    EXPECT_THAT((std::array{IntOf(copy, 1), IntOf(copy, 2), IntOf(copy, 3), IntOf(copy, 4)}),
                ElementsAre(22'050, 2, 2, kLoaded));
}

TEST_F(WaveFiles, AnArrayMixesDownAndDoublesAndReadsOldRecords)
{
    Sox("-r 8000 -n -b 24 mono.wav synth 3s sine 1000");
    const Samples mono = ReadBySox("mono.wav");
    const Ingredient array = root.Add(Kind::WaveFileArray), slot = Give(array["Index"], 0);
    const Ingredient path = Give(array["Path"], folder / "mono.wav");
    Give(array["N"], 2);
    Trigger(array["Resize"]);
    Trigger(array["Load"]);
    EXPECT_THAT(FloatsOf(WavesOf(array)->at(0)), ElementsAre(mono[0], mono[0], mono[1], mono[1], mono[2], mono[2]));

    Give(array["Mono"], true);
    path.Holding(Write("stereo.wav", kLoopedWave));
    for (const int index : {-1, 2, 1}) {
        Set(slot, index);
        Trigger(array["Load"]);
    }
    EXPECT_EQ(FloatsOf(WavesOf(array)->at(0)), mono);
    EXPECT_THAT(FloatsOf(WavesOf(array)->at(1)), ElementsAre(-1 / 65'534.0f, 0));
    EXPECT_EQ(PastedCopy(*array).R2L_GetString(0, nullptr, 0),
              "2 Waves\r\nindex\tbytes\tsamples\tchannels\trate\r\n0\t\t12\t3\t1\t8000\r\n1\t\t8\t2\t1\t22050\r\n");

    const char* const kTwoSlots = "02000000  00000000  02000000 0000803F 00000040";
    for (const auto& [version, channels, length] : {std::tuple{84, "", 1}, {87, "01000000", 2}}) {
        const Ingredient old = root.Add(Kind::WaveFileArray);
        const Bytes record = FromHex(channels + std::string(kTwoSlots));
        ArchiveReader archive(record);
        old->LoadExtra(archive, version);
        EXPECT_THAT(*old->R2L_GetIntArray(0, 1), ElementsAre(0, 0));
        EXPECT_THAT(*old->R2L_GetIntArray(0, 2), ElementsAre(0, length));
    }
}

TEST_F(WaveFiles, ThePlayerLoopsOverAllItsFrames)
{
    const Ingredient player = root.Add(Kind::WaveFilePlayer);
    Give(player, Write("a.wav", kLoopedWave));
    Hear(Ingredient(PastedCopy(*player)));
    const Samples samples = Play(65'538);
    EXPECT_THAT((std::array{samples[0], samples[1], samples[2], samples[65'536]}), ElementsAre(1, 1 / 32'767.0f, 0, 1));
}

TEST_F(WaveFiles, ThePlayerKeepsItsSamplesOrTakesOthersAsLoudAsTheyAre)
{
    const Ingredient player = root.Add(Kind::WaveFilePlayer);
    Give(player, folder / "a.wav");
    Hear(player);
    for (const char* options : {"-b 16 -c 2", "-b 24", "-b 8", "-b 16 -c 1", "-e float -b 32", "-b 24 -c 4"}) {
        Sox(Format("-n -r 44100 %s a.wav synth 65536s sine 441 vol 0.05", options));
        Trigger(player);
        EXPECT_NEAR(AmplitudeAt(Play(65'536), 0.01), 0.05, 1e-4) << options;
    }
}

TEST_F(WaveFiles, WhatIsSavedSaturatesAndOpensInAnotherProgram)
{
    const Ingredient saver = AddMem({1, -1, 0.5, -0.25, 1.5, -1.5, NAN, INFINITY}) >> root.Add(Kind::SaveWave);
    Give(saver["Path"], folder / "new\\take.aif");
    Give(saver["Rate"], 32'000);
    Trigger(saver["Save"]);

    Samples samples = ReadBySox("new/take.wav");
    for (float& sample : samples)
        sample *= 32'768;
    EXPECT_THAT(samples, ElementsAre(32'767, -32'766, 16'384, -8191, 32'767, -32'768, 0, 32'767));
    EXPECT_THAT(
        ByteSpan(ReadFile(folder / "new/take.wav")).first(56),
        ElementsAreArray(FromHex("52494646 40000000 57415645  666D7420 10000000 0100 0200 007D0000 00F40100 0400"
                                 "1000  66616374 04000000 00000000  64617461 10000000")));
}

TEST_F(WaveFiles, ALinkThatIsMadeOrBroughtBackSavesNothing)
{
    const Ingredient button = root.Add(Kind::TriggerButton), saver = AddMem({1}) >> root.Add(Kind::SaveWave);
    Give(saver["Path"], Write("take.wav", kLoopedWave));
    button >> saver["Save"];
    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*button);
    linked.Return();
    EXPECT_EQ(ReadFile(folder / "take.wav"), kLoopedWave);

    Trigger(saver["Save"]);
    const Bytes taken = ReadFile(folder / "take.wav");
    EXPECT_THAT(ByteSpan(taken).subspan(24, 4), ElementsAreArray(FromHex("44AC0000"))) << "the rate of the sound";
}

TEST_F(WaveFiles, AWavetableHoldsFloatsOrIntegers)
{
    const Ingredient table = Load(Kind::WavetableFile, Write("a.wt", kWavetable)), copy(PastedCopy(*table));
    EXPECT_THAT(FloatsOf(MemOf(copy)), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT((std::array{IntOf(copy, 1), IntOf(copy, 2)}), ElementsAre(2, 2));
    EXPECT_EQ(copy->Out(0).GetType(), ConnectorType::MemMono);

    const std::pair<const char*, Samples> cases[] = {
        {"76617774 02000000 0100 0400  0020 00C0", {0.5, -1}},
        {"76617774 02000000 0100 0C00  0020 00C0", {0.25, -0.5}},
        {"56617774 01000000 0100 0000  0000803F", {0.25, -0.5}}, // from here on, refused
        {"76617774 FFFFFFFF FFFF 0000  0000803F", {0.25, -0.5}},
        {"76617774 00000040 0400 0000  0000803F", {0.25, -0.5}},
    };
    for (const auto& [hex, samples] : cases) {
        Write("a.wt", FromHex(hex));
        Trigger(table["Load"]);
        EXPECT_EQ(FloatsOf(MemOf(table)), samples) << hex;
        EXPECT_EQ(IntOf(table, 2), 1);
    }
}

TEST_F(WaveFiles, AWavetablesWavesArePlayedByNote)
{
    constexpr int kSize = 1024;
    ArchiveWriter file;
    file.WriteBytes(FromHex("76617774 00040000 0300 0000"));
    for (int harmonic = 1; harmonic <= 3; ++harmonic)
        for (int n = 0; n < kSize; ++n)
            file.WriteFloat(std::sin(2 * std::numbers::pi * harmonic * n / kSize));

    const VoicePatch patch(root);
    const Ingredient table = Load(Kind::WavetableFile, Write("a.wt", file.Written()));
    const Ingredient waves = table >> root.Add(Kind::MemToMemArray),
                     reader = waves >> root.Add(Kind::WaveArrayMonoRead);
    table[1] >> waves["size"];
    Give(reader["WIndex"], 2);
    patch.Product(patch.voices["Freq"] >> root.Add(Kind::Ramp), table[1]) >> reader["Index"] >> patch.mix;
    root.Finish();

    patch.NoteOn(57);
    EXPECT_NEAR(AmplitudeAt(patch.Play(8192), 3 * FrequencyOfNote(57)), 1, 1e-3);
}

// ---- SFZ ------------------------------------------------------------------------------------------------------------

TEST(Sfz, OpcodesGoToTheirRegions)
{
    const std::tuple<const char*, const char*, IntArray> cases[] = {
        {"", "lokey", {}},
        {"lokey=1 <region> <region> unknown=1", "lokey", {}},
        {"<region> lokey=c4\r\n<region>\n\n key=Db4 <region> lokey=c#4 <region> lokey=c-1", "lokey", {60, 61, 61, 24}},
        {"<region> key=a0 <region> tune=3", "pitch_keycenter", {21, 60}},
        {"<group> lovel=5 <region> <region> lovel=6 <group> tune=1 <region>", "lovel", {5, 6, 5}},
        {"<region> tune=1 // tune=2 <region>\n<control> transpose=-3", "transpose", {-3}},
        {"<region> lokey=60\thikey=62", "hikey", {127}},
        {"\uFEFF<group> lovel=5\n<region>", "lovel", {5}},
        {"<region> sample=My  Piano C4.WAV hikey=9", "hikey", {9}},
        {"<region> count=3 <region> loop_mode=loop_sustain loop_mode=x", "loopmode", {1, 3}},
    };
    for (const auto& [text, name, values] : cases)
        EXPECT_EQ(ParseSfz(text, "").value().integers.at(name), values) << text;
    EXPECT_FALSE(ParseSfz("<region> sample=piano.flac lokey=60\nx.wav", ""));
}

TEST_F(WaveFiles, AnInstrumentsSamplesAreFoundAndGiveTheirLoops)
{
    CreateFolders(folder / "samples");
    Write("samples/a b.wav", kLoopedWave);
    const std::string text = "<group> volume=-6.5 <region> loop_mode=one_shot sample=Samples\\A B.WAV\n"
                             "<region> loop_start=2 sample=./samples/a b.wav loop_mode=one_shot\n<region> sample=no.wav"
                             " <region> loop_mode=one_shot sample=" +
                             folder / "samples/a b.wav";
    const Ingredient sfz = Load(Kind::SfzParser, Write("a.sfz", AsBytes(text)));
    EXPECT_EQ(IntOf(sfz, 0), 0);
    const Ingredient bus =
        root.Add(Kind::String).Holding("sample,volume,loopstart,loopend,loopmode,loop_start,lokey") >>
        root.Add(Kind::BusExtract);
    sfz[1] >> bus[1];
    EXPECT_THAT(*bus->R2L_GetStringArray(0, 0),
                ElementsAre(Truly(FileExists), Truly(FileExists), EndsWith("\\no.wav"), Truly(FileExists)));
    EXPECT_THAT(*bus->R2L_GetFloatArray(0, 1), ElementsAre(-6.5, -6.5, -6.5, -6.5));
    EXPECT_THAT(*bus->R2L_GetIntArray(0, 2), ElementsAre(5, 2, 0, 5));
    EXPECT_THAT(*bus->R2L_GetIntArray(0, 3), ElementsAre(10, 10, 0, 10));
    EXPECT_THAT(*bus->R2L_GetIntArray(0, 4), ElementsAre(2, 1, 0, 2));
    EXPECT_EQ(bus->R2L_GetIntArray(0, 5), nullptr);

    Write("a.sfz", AsBytes(text + " sample=b.ogg"));
    Trigger(sfz["Load"]);
    EXPECT_EQ(IntOf(sfz, 0), 2);
    EXPECT_THAT(*bus->R2L_GetIntArray(0, 6), IsEmpty());
    EXPECT_EQ(IntOf(Load(Kind::SfzParser, folder.Path()), 0), 1);
}

// ---- Damage ---------------------------------------------------------------------------------------------------------

Bytes Damaged(Bytes file, std::mt19937& random)
{
    for (int count = 1 + random() % 3; count > 0; --count) {
        const size_t at = random() % file.size();
        const uint8_t bytes[] = {0, 0xFF, 0x7F, 0x80, ' ', '=', static_cast<uint8_t>(random())};
        std::fill_n(&file[at], std::min<size_t>(1 + random() % 4, file.size() - at),
                    bytes[random() % std::size(bytes)]);
    }
    if (random() % 4 == 0)
        file.resize(random() % file.size());
    return file;
}

TEST_F(WaveFiles, DamagedOnesTakeNoMoreThanTheirSizeAndLeaveTheOldWavePlaying)
{
    const std::string text = "<group> lovel=1 <region> sample=a.wav key=c#4 // x\n<region> sample=./a.wav count=2";
    const Ingredient wave = Load(Kind::WaveFile, Write("a.wav", kLoopedWave));
    const Ingredient table = Load(Kind::WavetableFile, Write("a.wt", kWavetable));
    const Ingredient sfz = Load(Kind::SfzParser, folder / "a.sfz"), array = Load(Kind::WaveFileArray, folder / "a.wav");
    const Ingredient player = root.Add(Kind::WaveFilePlayer);
    Give(player, folder / "a.wav");
    Give(array["N"], 1);
    Trigger(array["Resize"]);
    Hear(wave >> root.Add(Kind::WaveRead));
    const size_t lowBytes = LowBytesInUse();

    std::mt19937 random(1);
    int refused = 0;
    const int count = CountFromEnvironment("DAMAGED_FILES", 100);
    for (int round = 0; round < count; ++round) {
        const Samples before = Play(1);
        Write("a.wav", Damaged(kLoopedWave, random));
        Write("a.wt", Damaged(kWavetable, random));
        Write("a.sfz", Damaged({text.begin(), text.end()}, random));
        for (const LinkEnd& load : {wave["Load"], table["Load"], sfz["Load"], array["Load"], player[0]})
            Trigger(load);

        ASSERT_LT(LowBytesInUse(), lowBytes + 10 * kLoopedWave.size());
        if (IntOf(wave, kStatusOutput) != kLoaded) {
            ++refused;
            ASSERT_EQ(Play(1), before);
        }
    }
    EXPECT_THAT(refused, AllOf(Gt(count / 10), Lt(count * 9 / 10)));
}

} // namespace
