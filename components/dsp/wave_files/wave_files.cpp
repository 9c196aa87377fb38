#include "components/dsp/wave_files/wave_files.h"

#include "components/dsp/code_text.h"
#include "components/named_files.h"
#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/riff_wave_file.h"

#include <algorithm>
#include <cmath>

// ---- Samples --------------------------------------------------------------------------------------------------------

namespace {

struct Pcm16 {
    static constexpr int kBytes = 2;
    static constexpr float kFullScale = 32'767;

    static int32_t Read(const uint8_t* bytes) { return static_cast<int16_t>(bytes[0] | bytes[1] << 8); }

    static int16_t From(float sample)
    {
        return std::isnan(sample) ? 0 : std::clamp<double>(double{sample} * kFullScale + 0.5, INT16_MIN, INT16_MAX);
    }
};

struct Pcm24 {
    static constexpr int kBytes = 3;
    static constexpr float kFullScale = 1 << 23;

    static int32_t Read(const uint8_t* bytes) { return bytes[0] | bytes[1] << 8 | static_cast<int8_t>(bytes[2]) << 16; }
};

enum class Mixing { None, Down, Up };

/// Fills `samples` from the file's data, a piece at a time.
template <class Pcm>
void Decode(CRiffWaveFile& file, Mixing mixing, std::span<float> samples)
{
    constexpr size_t kPiece = 1 << 15;
    const size_t readEach = mixing == Mixing::Down ? 2 : 1, writtenEach = mixing == Mixing::Up ? 2 : 1;
    Bytes bytes(kPiece * readEach * Pcm::kBytes);
    const auto read = [data = bytes.data()](size_t index) { return Pcm::Read(data + index * Pcm::kBytes); };

    while (const size_t count = std::min(file.Read(bytes) / Pcm::kBytes / readEach, samples.size() / writtenEach)) {
        if (mixing == Mixing::None)
            for (size_t i = 0; i < count; ++i)
                samples[i] = read(i) / Pcm::kFullScale;
        else if (mixing == Mixing::Up)
            for (size_t i = 0; i < count; ++i)
                samples[2 * i] = samples[2 * i + 1] = read(i) / Pcm::kFullScale;
        else
            for (size_t i = 0; i < count; ++i)
                samples[i] = (read(2 * i) + read(2 * i + 1)) / (2 * Pcm::kFullScale);
        samples = samples.subspan(count * writtenEach);
    }
}

bool HasKnownBits(const CRiffWaveFile& file)
{
    return file.GetFormat().bits == 16 || file.GetFormat().bits == 24;
}

/// For readers of one or two channels.
std::optional<CRiffWaveFile> OpenMonoOrStereo(const std::string& path)
{
    std::optional<CRiffWaveFile> file = CRiffWaveFile::Open(path);
    return file && file->GetFormat().channels <= CMem::kStereo && HasKnownBits(*file) ? std::move(file) : std::nullopt;
}

/// Of a file with known bits. Null, with a message, when there is no room for it.
std::unique_ptr<CMem> ReadWave(CRiffWaveFile& file, int channels, uint64_t mostFloats = UINT64_MAX)
{
    const WaveFormat& format = file.GetFormat();
    uint64_t count = file.GetDataSize() / (format.bits / 8);
    Mixing mixing = Mixing::None;
    if (format.channels == CMem::kStereo && channels == CMem::kMono) {
        mixing = Mixing::Down;
        count /= 2;
    } else if (format.channels == CMem::kMono && channels == CMem::kStereo) {
        mixing = Mixing::Up;
        count *= 2;
    }
    std::unique_ptr<CMem> wave = CMem::TryToMake(std::min(count, mostFloats) * sizeof(float), channels);
    if (wave)
        (format.bits == 16 ? Decode<Pcm16> : Decode<Pcm24>)(file, mixing, wave->Floats());
    return wave;
}

} // namespace

// ---- One wave -------------------------------------------------------------------------------------------------------

void CInstWaveFileMem::L2R_Trigger(int id, int in)
{
    if (in == kLoad) {
        SetStatus(Load(id));
    } else if (in == kDelete) {
        Offer(nullptr, 0, id);
        SetStatus(kEmpty);
    }
}

CInstWaveFileMem::Status CInstWaveFileMem::Load(int id)
{
    std::optional<CRiffWaveFile> file = CRiffWaveFile::Open(PullPath(In(kPath)));
    if (!file)
        return kBadFile;
    SetStatus(kLoading);
    if (!HasKnownBits(*file))
        return kBadFormat;

    std::unique_ptr<CMem> wave = ReadWave(*file, file->GetFormat().channels);
    if (!wave)
        return kBadFile;
    Offer(std::move(wave), file->GetFormat().sampleRate, id);
    return kLoaded;
}

void CInstWaveFileMem::Offer(std::unique_ptr<CMem> wave, int sampleRate, int id)
{
    m_sampleRate = sampleRate;
    m_channels = wave ? wave->Channels() : 0;
    Replace(std::move(wave), id, {kWave, kSampleRate, kChannels, kFrames});
}

void CInstWaveFileMem::SetStatus(Status status)
{
    m_status = status;
    Out(kStatus).SendTrigger(NewTriggerId());
}

int CInstWaveFileMem::R2L_GetInt(int, int out)
{
    switch (out) {
    case kSampleRate: return m_sampleRate;
    case kChannels: return m_channels;
    case kFrames: return GetMem() && m_channels > 0 ? GetMem()->Floats().size() / m_channels : 0;
    case kStatus: return m_status;
    default: return 0;
    }
}

void CInstWaveFileMem::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_sampleRate);
    archive.WriteI32(m_channels);
    SaveMem(archive, Counted::InFloats, GetMem());
}

void CInstWaveFileMem::LoadExtra(ArchiveReader& archive, int)
{
    m_sampleRate = archive.ReadI32();
    m_channels = archive.ReadI32();
    Replace(LoadMem(archive, Counted::InFloats, m_channels), NewTriggerId());
    m_status = GetMem() ? kLoaded : kEmpty;
}

// ---- An array of them -----------------------------------------------------------------------------------------------

WaveArray::Filling CInstWaveFileMemArray::ReadSource(int id, int channels)
{
    std::optional<CRiffWaveFile> file = OpenMonoOrStereo(In(kSource).GetString(id));
    if (!file)
        return {};
    return {ReadWave(*file, channels), static_cast<int>(file->GetFormat().sampleRate)};
}

// ---- The player -----------------------------------------------------------------------------------------------------

CInstWaveFile::CInstWaveFile(const Placement& placement) : CInstDynBase2(placement)
{
    constexpr const char* kText = R"(
        mov eax,{counter}; mov eax,[eax]; and eax,{mask}; shl eax,2;
        push eax; add eax,{left};  fld [eax]; fstp out0[0]; pop eax;
        push eax; add eax,{right}; fld [eax]; fstp out1[0]; pop eax;
        mov eax,{counter}; inc [eax];
    )";
    Recompile(Fill(kText, {{"counter", AddressOf(m_counter)},
                           {"mask", kFrames - 1},
                           {"left", AddressOf(m_left)},
                           {"right", AddressOf(m_right)}}));
}

void CInstWaveFile::L2R_Trigger(int, int)
{
    std::optional<CRiffWaveFile> file = OpenMonoOrStereo(In(0).GetString(NewTriggerId()));
    if (const auto wave = file ? ReadWave(*file, CMem::kStereo, 2 * kFrames) : nullptr)
        SetSamples(wave->Floats());
}

void CInstWaveFile::SetSamples(std::span<const float> samples)
{
    const int frames = samples.size() / 2, changed = std::max(frames, m_frameCount);
    m_frameCount = frames;

    const std::scoped_lock lock(GetSynth().EngineLock());
    for (int frame = 0; frame < changed; ++frame) {
        m_left[frame] = frame < frames ? samples[2 * frame] : 0;
        m_right[frame] = frame < frames ? samples[2 * frame + 1] : 0;
    }
}

void CInstWaveFile::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_frameCount);
    for (int frame = 0; frame < m_frameCount; ++frame) {
        archive.WriteFloat(m_left[frame]);
        archive.WriteFloat(m_right[frame]);
    }
}

void CInstWaveFile::LoadExtra(ArchiveReader& archive, int)
{
    const int frames = archive.ReadCount(2 * sizeof(float));
    if (frames > kFrames)
        throw ArchiveError("A Wave File has more frames than it can hold.");
    FloatArray samples(2 * frames);
    for (float& sample : samples)
        sample = archive.ReadFloat();
    SetSamples(samples);
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

void CInstWriteWave::L2R_Trigger(int id, int in)
{
    if (in != kSave)
        return;
    const std::string path = In(kPath).GetString(id), folder = GetPathFolder(path);
    const int rate = In(kSampleRate).GetInt(id);
    const WaveFormat format{.channels = static_cast<uint16_t>(In(kMono).GetBoolean(id) ? CMem::kMono : CMem::kStereo),
                            .sampleRate = static_cast<uint32_t>(rate > 0 ? rate : GetSynth().GetSampleRate()),
                            .bits = 16};
    const std::string name = GetPathStem(path);
    const CMem* wave = In(kWave).GetMem(id);
    if (!wave || folder.empty() || name.empty())
        return;

    ArchiveWriter data;
    for (const float sample : wave->Floats())
        data.WriteI16(Pcm16::From(sample));
    CreateFolders(folder);
    TryToWrite(JoinPath(folder, name + ".wav"), CRiffWaveFile::Write(format, data.Written(), 0));
}
