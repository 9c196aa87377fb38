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

bool Read(ByteSpan file)
{
    const std::string path = PutInFile("input.wav", file);
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);

    LoadFrom(path, root.Add(Kind::WaveFile));
    const bool isTable = LoadFrom(path, root.Add(Kind::WavetableFile))->R2L_GetInt(0, 1) > 0;
    root.Add(Kind::String).Holding(path) >> root.Add(Kind::WaveFilePlayer);
    for (const bool mono : {false, true}) {
        const Ingredient array = root.Add(Kind::WaveFileArray);
        root.Add(Kind::Int).Holding(1) >> array["N"];
        Fire(array["Resize"]);
        root.Add(Kind::Int).Holding(mono) >> array["Mono"];
        LoadFrom(path, array);
    }
    CRiffWaveFile::ReadLoop(path);

    try {
        const Wave wave = ParseWaveFile(file);
        wave.Channel(wave.channels - 1);
        return true;
    } catch (const FileError&) {
        return isTable;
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
