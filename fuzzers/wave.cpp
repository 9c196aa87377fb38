// WAV files and wavetable files, as each of their readers takes them.

#include "reader.h"

#include "components/factory.h"
#include "engine/offline/wave.h"
#include "model/synth.h"
#include "platform/files/files.h"
#include "platform/files/riff_wave_file.h"

namespace {

std::vector<Bytes> MakeSeeds()
{
    const Bytes samples(96, 0x3C);
    std::vector<Bytes> seeds;
    for (const uint16_t channels : {1, 2}) {
        for (const uint16_t bits : {16, 24, 32})
            seeds.push_back(CRiffWaveFile::Write({WaveFormat::kIntegers, channels, 44'100, bits}, samples, {}));
        const Bytes extension{32, 0, 3, 0, 0, 0, WaveFormat::kFloats, 0};
        seeds.push_back(CRiffWaveFile::Write({WaveFormat::kExtensible, channels, 48'000, 32, extension}, samples, 12));
    }
    seeds.push_back(MakeLoopedWave());

    ArchiveWriter table;
    table.WriteBytes(AsBytes("vawt"));
    table.WriteI32(8); // samples in a wave
    table.WriteI32(3); // waves, and no flags
    table.WriteBytes(samples);
    seeds.push_back(table.Written());
    return seeds;
}

/// Made once: the player takes longer to assemble than a file to read.
struct Loaders {
    explicit Loaders(const std::string& path)
    {
        const Ingredient name = root.Add(Kind::String).Holding(path), one = root.Add(Kind::Int).Holding(1);
        for (const Ingredient loader : {wave, table, stereoArray, monoArray})
            name >> loader["Path"];
        name >> player;
        one >> monoArray["Mono"];
        for (const Ingredient array : {stereoArray, monoArray}) {
            one >> array["N"];
            Fire(array["Resize"]);
        }
    }

    CSynth synth{GetComponentFactory()};
    const Recipe root{synth};
    const Ingredient wave = root.Add(Kind::WaveFile), table = root.Add(Kind::WavetableFile),
                     player = root.Add(Kind::WaveFilePlayer), stereoArray = root.Add(Kind::WaveFileArray),
                     monoArray = root.Add(Kind::WaveFileArray);
};

bool Read(ByteSpan file)
{
    const std::string path = PutInFile("input.wav", file);
    static const Loaders& loaders = *new Loaders(path); // it would outlast the toolkit
    for (const Ingredient loader : {loaders.wave, loaders.table, loaders.stereoArray, loaders.monoArray})
        Fire(loader["Load"]);
    Fire(loaders.player);
    CRiffWaveFile::ReadLoop(path);

    try {
        const Wave wave = ParseWaveFile(file);
        wave.Channel(wave.channels - 1);
        return true;
    } catch (const FileError&) {
        return loaders.table->R2L_GetInt(0, 1) > 0; // the size of its waves
    }
}

} // namespace

Bytes MakeLoopedWave()
{
    const Bytes plain = CRiffWaveFile::Write({.channels = 1, .sampleRate = 44'100, .bits = 16}, Bytes(32), {});
    ArchiveWriter chunks;
    chunks.WriteBytes(ByteSpan(plain).subspan(8)); // behind "RIFF" and its size
    chunks.WriteBytes(AsBytes("smpl"));
    for (const int field : {52, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 4, 11}) // its size, one loop, from 4 to 11
        chunks.WriteI32(field);

    ArchiveWriter file;
    file.WriteBytes(AsBytes("RIFF"));
    file.WriteU32(chunks.Written().size());
    file.WriteBytes(chunks.Written());
    return file.Written();
}

const Reader kWaveReader{"wave", MakeSeeds, Read};
