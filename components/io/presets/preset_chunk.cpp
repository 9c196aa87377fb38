// What a host keeps of a plug-in. It is zipped, which also gives it a checksum:
//
//     the layout's version, the current program, the programs' names, the parameters
//     a parameter:  its name, its current value, its value in each program
//     a value:      the number of its type, and a float, a text or floats
//
// A list begins with its length. Parameters are found by their names, so a song survives a new version of its plug-in.

#include "components/io/presets/in_silence.h"
#include "components/io/presets/parameters_by_name.h"
#include "components/io/presets/preset_manager.h"
#include "platform/files/archive.h"
#include "platform/files/zip.h"

namespace {

constexpr int kLayout = 1;
constexpr size_t kLongestChunk = 256 << 20;

enum ValueType : uint8_t { kFloat, kText, kFloats }; // as they stand in PresetValue

struct KeptParameter {
    std::string name;
    PresetValue value;
    std::vector<PresetValue> stored;
};

struct Chunk {
    int program = 0;
    StringArray names;
    std::vector<KeptParameter> parameters;
};

// Writing

template <class T>
void Write(ArchiveWriter& archive, const std::vector<T>& list);

void Write(ArchiveWriter& archive, float number)
{
    archive.WriteFloat(number);
}

void Write(ArchiveWriter& archive, const std::string& text)
{
    archive.WriteText(text);
}

void Write(ArchiveWriter& archive, const PresetValue& value)
{
    archive.WriteU8(value.index());
    std::visit([&](const auto& held) { Write(archive, held); }, value);
}

void Write(ArchiveWriter& archive, const KeptParameter& parameter)
{
    Write(archive, parameter.name);
    Write(archive, parameter.value);
    Write(archive, parameter.stored);
}

template <class T>
void Write(ArchiveWriter& archive, const std::vector<T>& list)
{
    archive.WriteI32(list.size());
    for (const T& item : list)
        Write(archive, item);
}

// Reading

template <class ReadItem>
auto ReadList(ArchiveReader& archive, ReadItem read)
{
    std::vector<std::invoke_result_t<ReadItem, ArchiveReader&>> list;
    for (int left = archive.ReadCount(1); left > 0; --left)
        list.push_back(std::invoke(read, archive));
    return list;
}

PresetValue ReadValue(ArchiveReader& archive)
{
    switch (archive.ReadU8()) {
    case kFloat: return archive.ReadFloat();
    case kText: return archive.ReadText();
    case kFloats: return ReadList(archive, &ArchiveReader::ReadFloat);
    default: throw ArchiveError("A value is of no known type.");
    }
}

KeptParameter ReadParameter(ArchiveReader& archive)
{
    return {archive.ReadText(), ReadValue(archive), ReadList(archive, ReadValue)};
}

std::optional<Chunk> ReadChunk(ByteSpan zip)
{
    try {
        const Bytes bytes = UnzipFirstEntry(zip, kLongestChunk);
        ArchiveReader archive(bytes);
        if (archive.ReadI32() != kLayout)
            return {};
        return Chunk{archive.ReadI32(), ReadList(archive, &ArchiveReader::ReadText), ReadList(archive, ReadParameter)};
    } catch (const ArchiveError&) {
        return {};
    }
}

} // namespace

Bytes CInstPresetManager::SaveChunk()
{
    std::vector<KeptParameter> parameters;
    for (ProgramParameter* parameter : ProgramParameter::Below(Out(kPresets))) {
        parameters.push_back({parameter->GetParamName(CInstPresetBase::kNone), parameter->GetValue()});
        for (int program = 0; program < parameter->GetProgramCount(); ++program)
            parameters.back().stored.push_back(parameter->GetStored(program));
    }
    ArchiveWriter archive;
    archive.WriteI32(kLayout);
    archive.WriteI32(m_program);
    Write(archive, m_names);
    Write(archive, parameters);
    return ZipOneEntry("programs", archive.Written());
}

bool CInstPresetManager::LoadChunk(ByteSpan zip)
{
    const std::optional<Chunk> chunk = ReadChunk(zip);
    if (!chunk)
        return false;
    InSilence(GetSynth(), [&] {
        std::vector<std::pair<ProgramParameter*, PresetValue>> currentValues;
        ParametersByName parameters(Out(kPresets));
        for (const auto& [name, value, stored] : chunk->parameters) {
            if (ProgramParameter* parameter = parameters.Next(name)) {
                for (int program = 0; program < std::ssize(stored); ++program)
                    parameter->SetStored(program, stored[program]);
                currentValues.emplace_back(parameter, value);
            }
        }
        RenameAll(chunk->names);
        SetCurrentProgram(IsProgram(chunk->program) ? chunk->program : m_program);
        for (const auto& [parameter, value] : currentValues) // under the lock, or not stored in programs at all
            if (parameter->GetValue() != value)
                parameter->SetValue(value);
    });
    return true;
}

bool CInstPresetManager::LoadProgram(ByteSpan zip)
{
    const std::optional<Chunk> chunk = ReadChunk(zip);
    if (!chunk)
        return false;
    ParametersByName parameters(Out(kPresets));
    for (const auto& [name, value, stored] : chunk->parameters)
        if (ProgramParameter* parameter = parameters.Next(name); parameter && parameter->IsStoredInPresets())
            parameter->SetStored(m_program, value);
    if (chunk->program >= 0 && chunk->program < std::ssize(chunk->names))
        SetProgramName(m_program, chunk->names[chunk->program]);
    SetCurrentProgram(m_program);
    return true;
}
