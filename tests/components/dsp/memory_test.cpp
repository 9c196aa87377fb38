/// Mems: how they are made, read and written, and what happens when they go.

#include "stream_bench.h"

#include "support/copies.h"
#include "support/fixtures.h"
#include "support/sound/spectrum.h"
#include "support/undo_point.h"

#include <cmath>
#include <numbers>
#include <numeric>
#include <random>
#include <thread>

namespace {

using namespace testing;

constexpr double kTurn = 2 * std::numbers::pi;

Samples Rising(int count, float first = 0)
{
    Samples samples(count);
    std::iota(samples.begin(), samples.end(), first);
    return samples;
}

class Memory : public StreamBench {
protected:
    /// One sample of a reader's code, with an index for each lane.
    static CodeRunner Read(Ingredient reader, const Lanes& indexes, const Lanes& secondIndexes = {})
    {
        CodeRunner runner = RunnerOf(*reader);
        runner.Set("in1", indexes);
        if (reader->In(0).GetType() == ConnectorType::MemArray)
            runner.Set("in2", secondIndexes);
        runner.Run();
        return runner;
    }
    static Lanes Integers(std::array<int32_t, 4> lanes) { return std::bit_cast<Lanes>(lanes); }

    Ingredient AddWaves(std::initializer_list<Ingredient> mems)
    {
        const Ingredient array = root.Add(Kind::WaveArraySet), slot = Give(array["Index"], 0);
        Give(array["N"], mems.size() + 1); // the last stays empty
        Trigger(array["Resize"]);
        for (int index = 0; const Ingredient mem : mems) {
            Set(slot, index++);
            mem >> array["Wave"];
            Trigger(array["Add"]);
            root->Contents().DeleteInst(*mem);
        }
        return array;
    }

    Ingredient AddFloats(const Samples& floats)
    {
        const Ingredient source(Probe::AddTo(*root, {}, {ConnectorType::FloatArray}));
        source.As<Probe>().floats = floats;
        return source;
    }
};

// ---- Readers and writers --------------------------------------------------------------------------------------------

TEST_F(Memory, ReadersRoundTheIndexAndHoldItWithinTheBlock)
{
    const Lanes indexes{2.6, -5, 1e30, NAN};
    const Ingredient stereo = AddMem(Rising(10, 1), CMem::kStereo), mono = AddMem(Rising(10, 1));
    const std::tuple<Kind, Ingredient, Lanes, std::optional<Lanes>> cases[] = {
        {Kind::WaveRead, stereo, {7, 1, 9, 9}, Lanes{8, 2, 10, 10}},
        {Kind::WaveRead, mono, {4, 1, 10, 10}, Lanes{4, 1, 10, 10}},
        {Kind::WaveReadHop, stereo, {7, 1, 9, 9}, Lanes{8, 2, 10, 10}},
        {Kind::WaveReadHop, mono, {4, 1, 10, 10}, std::nullopt},
        {Kind::OldWaveReadStereo, mono, {7, 1, 9, 9}, Lanes{8, 2, 10, 10}},
        {Kind::OldWaveReadMono, stereo, {4, 1, 10, 10}, std::nullopt},
        {Kind::OldWaveReadStereo, AddMem({1}), {}, Lanes{}}, // less than a frame
    };
    for (const auto& [kind, mem, left, right] : cases) {
        CodeRunner reader = Read(mem >> root.Add(kind), indexes);
        EXPECT_EQ(reader.Get("out0"), left) << int(kind);
        EXPECT_EQ(right ? std::optional(reader.Get("out1")) : std::nullopt, right) << int(kind);
    }
}

TEST_F(Memory, TheLastIndexOfALongWaveIsNotRoundedBeyondIt)
{
    const Ingredient mem = root.Add(Kind::MemCreate);
    Give(mem["Size"], 16'777'220);
    Trigger(mem["Create"]);
    std::ranges::fill(MemOf(mem)->Data().last(4), 7);
    EXPECT_THAT(Read(mem >> root.Add(Kind::WaveReadByte), {1e9, 1e9, 1e9, 1e9}).Get("out0"), Each(7));
}

TEST_F(Memory, BytesNibblesAndIntegersAreReadAndBytesWritten)
{
    const Ingredient mem = AddMem({});
    mem.As<TestMem>().Hold(FromHex("A7 01 02 03  01 00 80 7F"), CMem::kMono);
    EXPECT_THAT(Read(mem >> root.Add(Kind::WaveReadByte), {0, 2, -1, 99}).Get("out0"), ElementsAre(167, 2, 167, 127));
    EXPECT_THAT(Read(mem >> root.Add(Kind::WaveReadInt), Integers({0, 1, -1, INT32_MAX})).Bits("out0"),
                ElementsAre(0x030201A7, 0x7F800001, 0x030201A7, 0x7F800001));
    CodeRunner nibbles = Read(mem >> root.Add(Kind::WaveReadNibbles), Integers({0, 6, INT32_MIN, 8}));
    EXPECT_THAT(nibbles.Bits("out0"), ElementsAre(10, 8, 10, 7));
    EXPECT_THAT(nibbles.Bits("out1"), ElementsAre(7, 0, 7, 15));

    CodeRunner writer = RunnerOf(*(mem >> root.Add(Kind::WaveWriteByte)));
    writer.Set("in2", Integers({0x7F8001FF}));
    for (const int index : {1, 100}) {
        writer.Set("in1", Integers({index}));
        writer.Run();
    }
    EXPECT_EQ(writer.Bits("out0")[0], 0x7F8001FFu);

    const Ingredient poke = mem >> root.Add(Kind::MemWriteByte), peek = root.Add(Kind::MemReadByte);
    Give(poke["Index"], 4);
    Give(poke["Byte"], 0x155);
    Trigger(poke[3]);
    EXPECT_THAT(MemOf(mem)->Data(), ElementsAreArray(FromHex("A7 FF 02 03  55 00 80 FF")));

    const Ingredient index = Give(peek["Index"], 4);
    EXPECT_EQ(IntOf(peek, 0), -9999);
    mem >> peek;
    EXPECT_EQ(IntOf(peek, 0), 0x55);
    Set(index, 8);
    EXPECT_EQ(IntOf(peek, 0), 9999);
}

TEST_F(Memory, WritersStoreSilenceInPlaceOfNaNsAndInfinities)
{
    const Ingredient mem = AddMem(Samples(8, 9));
    CodeRunner writer = RunnerOf(*(mem >> root.Add(Kind::WaveWriteStereo)));
    for (int index = 0; const float value : {NAN, -INFINITY, -0.5f, 1e-40f}) {
        writer.Set("in1", index++);
        writer.Set("in2", value);
        writer.Set("in3", -value);
        writer.Run();
    }
    EXPECT_THAT(FloatsOf(MemOf(mem)), ElementsAre(0, 0, 0, 0, -0.5, 0.5, 1e-40f, -1e-40f));
}

TEST_F(Memory, WritersSkipWhatLiesBeyondTheBlock)
{
    const Ingredient mem = AddMem(Samples(6));
    CodeRunner writer = RunnerOf(*(mem >> root.Add(Kind::WaveWriteStereo)));
    for (float value = 1; const float index : {-3.0f, 2.4f, 2.6f, 1e10f, INFINITY}) {
        writer.Set("in1", index);
        writer.Set("in2", value);
        writer.Set("in3", -value++);
        writer.Run();
    }
    EXPECT_THAT(FloatsOf(MemOf(mem)), ElementsAre(1, -1, 0, 0, 2, -2));
    EXPECT_THAT(writer.Get("out1"), Each(-5));
}

TEST_F(Memory, ARecordingIsPlayedWithAHop)
{
    const Ingredient mem = root.Add(Kind::MemCreate), count = Count();
    Give(mem["Size"], 8 * sizeof(float));
    root.Add(Kind::String).Holding("true") >> mem["Stereo"];
    Trigger(mem["Create"]);
    const Ingredient writer = mem >> root.Add(Kind::WaveWriteMono), reader = mem >> root.Add(Kind::WaveReadHop);
    count >> writer["Index"];
    count >> writer["In"];
    count >> reader["Index"];
    const Ingredient hop = Give(reader["Hop"], 0);
    reader[1] >> output[1];
    Hear(writer);
    Play(20);

    Set(hop, 1);
    synth.ResetVoices();
    EXPECT_THAT(output.As<TestOutput>().PlayStereo(6)[1], ElementsAre(1, 1, 5, 5, 7, 7));
}

TEST_F(Memory, AStereoBufferIsLoadedAsOne)
{
    root->Contents().DeleteInst(*output); // which no file can hold
    const Ingredient mem = root.Add(Kind::MemCreate);
    root.Add(Kind::String).Holding("8") >> mem["Size"];
    root.Add(Kind::String).Holding("true") >> mem["Stereo"];
    Trigger(mem["Create"]);
    MemOf(mem)->Floats()[1] = 5;

    const std::unique_ptr<CSynth> loaded = Reloaded();
    const CMem* again = MemOf(Ingredient(*loaded->Root().Insts().front()));
    EXPECT_THAT(FloatsOf(again), ElementsAre(0, 5));
    EXPECT_EQ(again->Channels(), CMem::kStereo);

    root->Contents().DeleteLink(*mem->In(3).Links().front());
    EXPECT_EQ(MemOf(mem)->Channels(), CMem::kMono);
}

TEST_F(Memory, AReaderFollowsItsLinkAndTheWavesChannels)
{
    const Ingredient first = AddMem({1, 2, 3, 4}), second = AddMem({5, 6, 7, 8}), reader = root.Add(Kind::WaveRead);
    Count() >> reader["Index"];
    first >> reader;
    Hear(reader[1]);
    EXPECT_THAT(Play(2), ElementsAre(1, 2));
    first.As<TestMem>().Hold({10, 20, 30, 40});
    EXPECT_THAT(Play(1), ElementsAre(30));

    root->Contents().DeleteLink(*reader->In(0).Links().front());
    EXPECT_THAT(Play(1), ElementsAre(30));
    second >> reader;
    root->Contents().DeleteInst(*first);
    EXPECT_THAT(Play(1), ElementsAre(8));
    second.As<TestMem>().Hold({5, 6, 7, 8}, CMem::kStereo);
    synth.ResetVoices();
    EXPECT_THAT(Play(3), ElementsAre(6, 8, 8));
}

// ---- Arrays ---------------------------------------------------------------------------------------------------------

TEST_F(Memory, AnArrayConvertsItsWavesAndItsReaderChoosesForEachLane)
{
    const Ingredient array = AddWaves({AddMem({1, 2, 3}), AddMem({4, 6, 8, 10}, CMem::kStereo)});
    const Ingredient reader = array >> root.Add(Kind::WaveArrayRead);
    EXPECT_THAT(*array->R2L_GetIntArray(0, 1), ElementsAre(3, 2, 0));
    EXPECT_EQ(array->R2L_GetString(0, nullptr, 0), "3 Waves\r\nindex\tbytes\tsamples\tchannels\r\n"
                                                   "0\t\t24\t3\t2\r\n1\t\t16\t2\t2\r\n2\t\t<empty>\r\n");

    // The last lane's slot is empty, and the lane outside the array is silent all the same.
    CodeRunner stereo = Read(reader, {0, 0.6, -1, 2}, {1, 99, 0, 0});
    EXPECT_THAT(stereo.Get("out0"), ElementsAre(2, 8, 0, 0));
    EXPECT_THAT(stereo.Get("out1"), ElementsAre(2, 10, 0, 0));

    Give(array["Mono"], true);
    EXPECT_THAT(Read(reader, {0, 1, 1, 0}, {2, 0, 99, -1}).Get("out1"), ElementsAre(3, 5, 9, 1));
    EXPECT_THAT(Read(array >> root.Add(Kind::WaveArrayMonoRead), {-1, 1}, {2, 0}).Get("out0"), ElementsAre(3, 5, 1, 1));

    Trigger(array["Del"]);
    EXPECT_THAT(Read(reader, {1, 0}).Get("out0"), ElementsAre(0, 1, 1, 1));
    const Ingredient copy(PastedCopy(*array));
    EXPECT_THAT(FloatsOf(WavesOf(copy)->front()), ElementsAre(1, 2, 3));
    EXPECT_EQ(copy->R2L_GetString(0, nullptr, 0), array->R2L_GetString(0, nullptr, 0));
}

TEST_F(Memory, TheMonoArrayReaderHasTwoWavesOfItsOwn)
{
    EXPECT_THAT(Read(root.Add(Kind::WaveArrayMonoRead), {0, 0, 1, 9}, {128, 999, 64, 999}).Get("out0"),
                Pointwise(FloatNear(1e-4), {0.5, 0.0, std::sqrt(0.5), 1.0}));
}

TEST_F(Memory, ViewsGoWithTheirSourceAndNobodyKeepsOne)
{
    const Ingredient source = AddMem(Rising(11)), views = source >> root.Add(Kind::MemToMemArray);
    Give(views["size"], 3);
    const Ingredient picked = views >> root.Add(Kind::MemGetAt), looked = views >> root.Add(Kind::MemArrayGetAt);
    const Ingredient arrayReader = views >> root.Add(Kind::WaveArrayRead), reader = picked >> root.Add(Kind::WaveRead);
    Give(picked["Index"], 2);
    Trigger(picked["Get"]);
    const Ingredient index = Give(looked["index"], 1);
    EXPECT_EQ(WavesOf(views)->size(), 3u);
    EXPECT_THAT(FloatsOf(MemOf(looked)), ElementsAre(3, 4, 5));
    EXPECT_THAT(Read(reader, {0, 9}).Get("out0"), ElementsAre(6, 8, 6, 6));
    Set(index, -1);
    EXPECT_EQ(MemOf(looked), nullptr);

    root->Contents().DeleteInst(*source);
    EXPECT_EQ(WavesOf(views), nullptr);
    EXPECT_EQ(MemOf(picked), nullptr);
    EXPECT_THAT(Read(reader, {}).Get("out0"), Each(0));
    EXPECT_THAT(Read(arrayReader, {1, 1, 1, 1}).Get("out0"), Each(0));
}

TEST_F(Memory, WavesThatAreCutFromAMemAreReadInItsLayout)
{
    const Ingredient source = AddMem({}), views = source >> root.Add(Kind::MemToMemArray);
    const Ingredient reader = views >> root.Add(Kind::WaveArrayRead);
    Give(views["size"], 4);
    for (const auto& [layout, left, right] :
         {std::tuple(CMem::kUnknownLayout, 5, 5), {CMem::kStereo, 6, 7}, {CMem::kMono, 5, 5}}) {
        source.As<TestMem>().Hold(Rising(8), layout);
        CodeRunner runner = Read(reader, {1, 1, 1, 1}, {1, 1, 1, 1});
        EXPECT_THAT(runner.Get("out0"), Each(left)) << layout;
        EXPECT_THAT(runner.Get("out1"), Each(right)) << layout;
    }
}

TEST_F(Memory, MipmapsAreDulledLevelByLevel)
{
    Samples waves(2 * 2048); // an impulse, then harmonics 100 and 600
    waves[0] = 1;
    for (int n = 0; n < 2048; ++n)
        waves[2048 + n] = std::sin(kTurn * 100 * n / 2048) + std::sin(kTurn * 600 * n / 2048);
    const Ingredient mipmaps = AddMem(waves) >> root.Add(Kind::MemToMipmap);
    Give(mipmaps["maxc"], 8000);
    Give(mipmaps["mmpo"], 1);
    Give(mipmaps["stack"], 1);
    Give(mipmaps["size"], 2048);
    ASSERT_EQ(WavesOf(mipmaps)->size(), 20u);
    EXPECT_EQ(IntOf(mipmaps, 1), 10);

    const double c = 1 - std::exp(-kTurn * 1000 / 44'100); // of level 3
    for (int n = 0; n < 50; ++n)
        ASSERT_NEAR(WavesOf(mipmaps)->at(6)->Floats()[n], c * c * (n + 1) * std::pow(1 - c, n), 1e-6);

    Give(mipmaps["temp"], true); // takes one of the two bins of harmonic 600
    EXPECT_NEAR(AmplitudeAt(WavesOf(mipmaps)->at(1)->Floats(), 100.0 / 2048), 1, 1e-3);
    EXPECT_NEAR(AmplitudeAt(WavesOf(mipmaps)->at(1)->Floats(), 600.0 / 2048), 0.5, 1e-3);
    EXPECT_NEAR(AmplitudeAt(WavesOf(mipmaps)->at(5)->Floats(), 600.0 / 2048), 0, 1e-3);
}

TEST_F(Memory, AWaveOfMoreThanASecondHasMipmapsToo)
{
    const Ingredient mipmaps = AddMem(Samples(50'000)) >> root.Add(Kind::MemToMipmap);
    Give(mipmaps["mmpo"], 1);
    Give(mipmaps["size"], 50'000);
    EXPECT_EQ(IntOf(mipmaps, 1), 14);
}

TEST_F(Memory, ArraysBecomeMemsAndMemsBecomeOutlines)
{
    const Ingredient list = root.Add(Kind::String).Holding("3,-1,4,1,-5,9,2,6,5,3");
    const Ingredient floats = list >> root.Add(Kind::IntArrayToMem),
                     integers = list >> root.Add(Kind::IntArrayToIntMem);
    EXPECT_THAT(MemOf(integers)->Data().first(8), ElementsAreArray(FromHex("03000000 FFFFFFFF")));
    EXPECT_EQ(IntOf(integers >> root.Add(Kind::MemToInteger), 1), 40);

    const Ingredient outline = floats >> root.Add(Kind::MemToFloatArrayMinMax);
    Give(outline["Step"], 4);
    EXPECT_THAT(*outline->R2L_GetFloatArray(0, 0), ElementsAre(-1, -5, 3));
    EXPECT_THAT(*outline->R2L_GetFloatArray(0, 3), ElementsAre(4, 9, 5));
    EXPECT_EQ(IntOf(outline, 4), 3);
}

TEST_F(Memory, ASizeThatCannotBeHadKeepsTheOldMem)
{
    const Ingredient mem = root.Add(Kind::MemCreate), size = Give(mem["Size"], 8);
    Trigger(mem["Create"]);
    size.As<Probe>().integer = INT32_MAX;
    Trigger(mem["Create"]);
    EXPECT_EQ(TakeMessages().size(), 1u);
    EXPECT_EQ(MemOf(mem)->Size(), 8);
}

// ---- Band-limited tables --------------------------------------------------------------------------------------------

TEST_F(Memory, EachRowOfAWaveTableHasOneHarmonicMore)
{
    Samples points(100, 0.25f); // of which 64 count
    for (int n = 0; n < 64; ++n)
        for (int k = 1; k < 32; ++k)
            points[n] += std::cos(kTurn * k * n / 64 + k) / k;
    const Ingredient source = AddFloats(points), table = source >> root.Add(Kind::WaveTable);
    Trigger(table["create"]);
    const CMem* const mem = MemOf(table);
    EXPECT_THAT(mem->Floats().first(64), Each(0));

    Give(table["DC"], true);
    ASSERT_EQ(MemOf(table), mem);
    ASSERT_EQ(mem->Floats().size(), 32u * 64);
    for (int n = 0; n < 64; ++n) {
        double sum = 0.25;
        for (int row = 0; row < 32; ++row) {
            sum += row > 0 ? std::cos(kTurn * row * n / 64 + row) / row : 0;
            ASSERT_NEAR(mem->Floats()[row * 64 + n], sum, 1e-5) << row;
        }
    }

    source.As<Probe>().floats = {{1}};
    Trigger(table["create"]);
    EXPECT_EQ(MemOf(table), nullptr);
}

TEST_F(Memory, UndoAndRedoBringBackTheWaveTableThatWasMade)
{
    const Ingredient points = root.Add(Kind::String).Holding("0,1,0,-1"), table = points >> root.Add(Kind::WaveTable);
    const auto peak = [&] { return std::ranges::max(MemOf(table)->Floats()); };
    Trigger(table["create"]);
    const UndoPoint before(synth);
    points.Holding("0,2,0,-2");
    Trigger(table["create"]);
    points.Holding("0,3,0,-3"); // of which none is made
    const UndoPoint after(synth);
    before.Return();
    EXPECT_FLOAT_EQ(peak(), 1);
    after.Return();
    EXPECT_FLOAT_EQ(peak(), 2);
}

TEST_F(Memory, WaveTableReadPlaysTheHarmonicsThatFit)
{
    Samples square(2048, 1);
    std::fill_n(square.begin(), 1024, -1);
    const Ingredient table = AddFloats(square) >> root.Add(Kind::WaveTable);
    Trigger(table["create"]);

    constexpr double kFrequency = 0.0437;
    const Ingredient reader = table >> root.Add(Kind::WaveTableRead)["Table"];
    Give(reader["Freq"], 2 * kFrequency);
    Hear(reader);
    const Samples samples = Play(8192);
    for (int k = 1; k <= 19; k += 2) // above the 11th they would fold back
        EXPECT_NEAR(AmplitudeAt(samples, k * kFrequency), k <= 11 ? 4 / (std::numbers::pi * k) : 0, 1e-3) << k;
}

// ---- While the sound plays ------------------------------------------------------------------------------------------

class PlayingMemory : public Memory {
protected:
    /// How far the sum of its inputs has fallen, since the last compile that found other streams: a reader is 0 from
    /// then until its first read.
    struct Watch : WithConnectors<CInstDynBase2> {
        explicit Watch(const Placement& placement)
            : WithConnectors(placement, Types(4, ConnectorType::Stream), {ConnectorType::Stream})
        {
            Recompile("int best=0; movaps xmm0,in0; addps xmm0,in1; addps xmm0,in2;"
                      "movaps xmm1,best; maxps xmm1,xmm0; movaps best,xmm1; subps xmm1,xmm0; movaps out0,xmm1;");
        }
        void AllocateExtra(DataLayout& layout) override { TellCode("best", 0, layout); }
    };
};

// No sanitizer sees generated code. But a large block that was freed reads as zeros, and so does what lies behind one.
TEST_F(PlayingMemory, NothingIsReadThatWasFreedOrLiesBeyondABlock)
{
    const auto ones = [](int count) { return Samples(count, 1); };
    Ingredient mem = AddMem(ones(100'000));
    const Ingredient views = root.Add(Kind::MemToMemArray), array = views >> root.Add(Kind::WaveArrayRead);
    const Ingredient reader = root.Add(Kind::WaveRead), table = root.Add(Kind::WaveTableRead);
    const Ingredient writer = root.Add(Kind::WaveWriteMono), delay = writer >> root.Add(Kind::Delay);
    const Ingredient size = Give(views["size"], 40'000), length = Give(delay["NS"], 100);
    for (const LinkEnd& index : {reader["Index"], array["Index"]})
        Give(index, 1e9);
    Give(table["Freq"], 0.001);
    Give(writer["Index"], 90'000);
    Give(writer["In"], 1);
    const auto linkMem = [&] {
        for (const LinkEnd& input : {views[0], reader[0], table["Table"], writer[0]})
            mem >> input;
    };
    linkMem();

    const Ingredient watch = AddOwn<Watch>(root);
    for (int in = 0; const LinkEnd& signal : {reader[1], array[1], table[0], delay[0]})
        signal >> watch[in++];
    Hear(watch);

    std::atomic<int> buffers = 0, faults = 0;
    std::jthread audio([&](std::stop_token stop) {
        for (Samples left(64), right(64); !stop.stop_requested(); ++buffers) {
            output.As<TestOutput>().Render(left, right);
            faults += std::ranges::max(left) > 0.5;
        }
    });

    std::mt19937 random(1);
    for (int round = CountFromEnvironment("MEMORY_ROUNDS", 150); round > 0; --round) {
        const int count = 70'000 + random() % 60'000;
        switch (random() % 5) {
        case 0: mem.As<TestMem>().Hold(ones(count), CMem::kStereo); break;
        case 1: mem.As<TestMem>().Hold(ones(count), CMem::kMono); break;
        case 2: Set(size, count / 2); break;
        case 3: Set(length, count); break;
        default: root->Contents().DeleteInst(*std::exchange(mem, AddMem(ones(count)))), linkMem();
        }
        for (const int before = buffers; round % 8 == 0 && buffers == before;)
            std::this_thread::yield();
    }
    EXPECT_EQ(faults, 0);
}

} // namespace
