#include "components/dsp/wave_files/wavetable_file.h"

#include "platform/files/archive.h"
#include "platform/files/files.h"

namespace {

struct Wavetable {
    int waveSize = 0, waveCount = 0;
    std::unique_ptr<CMem> samples; ///< null when there is no table
};

/// Throws ArchiveError where the file ends early.
Wavetable ParseWavetable(ArchiveReader file)
{
    // The flags. Without the second, 16-bit samples reach 1 at half their range.
    constexpr uint16_t kIntegers = 4, kFullRange = 8;

    if (AsText(file.ReadBytes(4)) != "vawt")
        return {};
    Wavetable table{.waveSize = file.ReadI32(), .waveCount = file.ReadI16()};
    const uint16_t flags = file.ReadU16();
    if (table.waveSize < 0 || table.waveCount < 0)
        return {};
    const uint64_t count = static_cast<uint64_t>(table.waveSize) * table.waveCount;

    if (!(flags & kIntegers)) {
        table.samples = CMem::TryToCopy(file.ReadBytes(count * sizeof(float)), CMem::kUnknownLayout);
        return table;
    }
    ArchiveReader integers(file.ReadBytes(count * sizeof(int16_t)));
    table.samples = CMem::TryToMake(count * sizeof(float), CMem::kUnknownLayout);
    if (table.samples)
        for (float& sample : table.samples->Floats())
            sample = integers.ReadI16() / (flags & kFullRange ? 32'768.0f : 16'384.0f);
    return table;
}

Wavetable ReadWavetable(const std::string& path)
{
    try {
        return FileExists(path) ? ParseWavetable(ArchiveReader(ReadFile(path))) : Wavetable();
    } catch (const FileError&) {
        return {};
    } catch (const ArchiveError&) {
        return {};
    }
}

} // namespace

void CInstWavetableFileMem::L2R_Trigger(int id, int in)
{
    Wavetable table = in == kLoad ? ReadWavetable(In(kPath).GetString(NewTriggerId())) : Wavetable();
    if (!table.samples)
        return;
    m_waveSize = table.waveSize;
    m_waveCount = table.waveCount;
    Out(kTable).SetType(ConnectorType::MemMono);
    Replace(std::move(table.samples), id, {});
}

int CInstWavetableFileMem::R2L_GetInt(int, int out)
{
    return out == kWaveSize ? m_waveSize : out == kWaveCount ? m_waveCount : 0;
}

void CInstWavetableFileMem::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_waveSize);
    SaveMem(archive, Counted::InFloats, GetMem());
}

void CInstWavetableFileMem::LoadExtra(ArchiveReader& archive, int)
{
    m_waveSize = archive.ReadI32();
    Replace(LoadMem(archive, Counted::InFloats, CMem::kUnknownLayout), NewTriggerId());
    m_waveCount = GetMem() && m_waveSize > 0 ? GetMem()->Floats().size() / m_waveSize : 0;
    if (GetMem())
        Out(kTable).SetType(ConnectorType::MemMono);
}
