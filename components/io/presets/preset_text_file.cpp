#include "components/io/presets/preset_text_file.h"

#include "components/io/presets/in_silence.h"
#include "components/io/presets/parameters_by_name.h"
#include "components/io/presets/preset_table.h"
#include "components/named_files.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <cmath>

namespace {

using Row = PresetTable::Parameter;

Row::Type TypeOf(const ProgramParameter& parameter)
{
    return parameter.IsStringParam() ? Row::kString : parameter.IsPresetArray() ? Row::kFloatArray : Row::kFloat;
}

std::string CellOf(const PresetValue& value, int entry)
{
    if (const auto* text = std::get_if<std::string>(&value))
        return *text;
    const auto* entries = std::get_if<FloatArray>(&value);
    return Format("%f", entries ? (*entries)[entry] : std::get<float>(value));
}

void ReadCell(PresetValue& value, int entry, const std::string& cell)
{
    const float read = LeadingReal(cell), number = std::isfinite(read) ? read : 0;
    if (auto* entries = std::get_if<FloatArray>(&value))
        (*entries)[entry] = number;
    else if (std::holds_alternative<float>(value))
        value = number;
    else
        value = cell;
}

Row RowOf(ProgramParameter& parameter, bool currentOnly)
{
    Row row{parameter.GetParamName(CInstPresetBase::kNone), TypeOf(parameter), parameter.GetOrder()};
    for (int entry = 0; entry < parameter.GetEntryCount(); ++entry) {
        PresetTable::Cells& cells = row.entries.emplace_back();
        for (int program = 0; program < (currentOnly ? 1 : parameter.GetProgramCount()); ++program)
            cells.push_back(CellOf(currentOnly ? parameter.GetValue() : parameter.GetStored(program), entry));
    }
    return row;
}

/// Whether the row has anything in that column.
bool ReadColumn(ProgramParameter& parameter, int program, const Row& row, size_t column)
{
    PresetValue value = parameter.GetStored(program);
    bool isThere = false;
    for (int entry = 0; entry < std::min<int>(parameter.GetEntryCount(), row.entries.size()); ++entry) {
        if (column < row.entries[entry].size()) {
            ReadCell(value, entry, row.entries[entry][column]);
            isThere = true;
        }
    }
    parameter.SetStored(program, value);
    return isThere;
}

void ReadRow(ProgramParameter& parameter, const Row& row, bool currentOnly)
{
    const int current = parameter.GetCurrentProgram();
    for (int program = 0; !currentOnly && program < parameter.GetProgramCount(); ++program)
        if (program != current)
            ReadColumn(parameter, program, row, program);
    if (ReadColumn(parameter, current, row, currentOnly ? 0 : current))
        parameter.RecallProgram();
}

/// A program without a name goes by its number.
StringArray ColumnHeads(StringArray names, const ProgramParameter& first, bool currentOnly)
{
    if (currentOnly) {
        const size_t current = names.size() == 1 ? 0 : first.GetCurrentProgram();
        return {current < names.size() ? names[current] : "1"};
    }
    while (std::ssize(names) < first.GetProgramCount())
        names.push_back(Format("%zu", names.size() + 1));
    names.resize(first.GetProgramCount());
    return names;
}

} // namespace

void CInstPresetSave::L2R_Trigger(int id, int in)
{
    if (in == kSave)
        Save(PullPath(In(kPath)));
    else if (in == kLoad)
        Load(PullPath(In(kPath)), id);
}

void CInstPresetSave::Save(const std::string& path)
{
    if (!CanWriteFile(path))
        return;
    std::vector<ProgramParameter*> parameters = ProgramParameter::Below(Out(kPresets));
    std::erase_if(parameters, [](ProgramParameter* parameter) { return !parameter->IsStoredInPresets(); });
    if (parameters.empty())
        return ShowMessage("There are no presets to save, so the file was not written: " + NativePath(path));

    const StringArray names = SplitString(In(kNames).GetString(NewTriggerId()), ",", TrailingSpace::Drop);
    const bool currentOnly = IsOn(kCurrentOnly);
    PresetTable table{.hasOrder = IsOn(kWithOrder)};
    Out(kBefore).SendTrigger(NewTriggerId());

    table.programNames = ColumnHeads(names, *parameters.front(), currentOnly);
    table.programCount = table.programNames.size();
    for (ProgramParameter* parameter : parameters)
        table.parameters.push_back(RowOf(*parameter, currentOnly));
    if (TryToWrite(path, AsBytes(table.ToText())))
        Out(kAfter).SendTrigger(NewTriggerId());
}

void CInstPresetSave::Load(const std::string& path, int id)
{
    const std::optional<std::string> text = TryToRead(path);
    if (!text)
        return;
    const std::optional<PresetTable> table = PresetTable::FromText(*text);
    if (!table)
        return ShowMessage("The preset file is incomplete, and was not loaded: " + NativePath(path));

    InSilence(GetSynth(), [&] { Apply(*table, id); });
}

void CInstPresetSave::Apply(const PresetTable& table, int id)
{
    Out(kBefore).SendTrigger(NewTriggerId());
    const bool withOrder = IsOn(kWithOrder), currentOnly = IsOn(kCurrentOnly) && !table.isColumnFormat;

    ParametersByName parameters(Out(kPresets));
    for (const Row& row : table.parameters) {
        ProgramParameter* parameter = parameters.Next(row.name);
        if (!parameter || TypeOf(*parameter) != row.type)
            continue;
        if (withOrder && row.order >= 0)
            parameter->SetOrder(row.order);
        ReadRow(*parameter, row, currentOnly);
    }

    if (!table.isColumnFormat && !table.parameters.empty()) {
        m_names = JoinTexts(table.programNames);
        if (!m_names.empty())
            Out(kNamesOut).SendTrigger(id);
    }
    Out(kAfter).SendTrigger(NewTriggerId());
}
