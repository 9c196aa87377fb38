#include "components/io/presets/preset_table.h"

#include "platform/text/encoding.h"
#include "platform/text/lines.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

using Cells = PresetTable::Cells;
using Parameter = PresetTable::Parameter;

constexpr std::string_view kHeader = "Preset Table Format", kHeaderWithOrder = "Preset Table Format with Ordering";
constexpr const char* kTypeNames[] = {"Float", "String", "Float Array"};

// Texts may hold what ends a cell or a row.

constexpr std::string_view kEscaped = "Escaped", kSeparators = "\t\r\n";
constexpr std::string_view kLetters = "\\\t\r\n", kSigns = "\\trn"; ///< a letter is written as a backslash and its sign

void Escape(std::string& text)
{
    for (size_t at = 0; (at = text.find_first_of(kLetters, at)) != text.npos; at += 2)
        text.replace(at, 1, {'\\', kSigns[kLetters.find(text[at])]});
}

void Unescape(std::string& text)
{
    for (size_t at = 0; (at = text.find('\\', at)) != text.npos; ++at)
        if (const size_t sign = kSigns.find(text[at + 1]); sign != kSigns.npos)
            text.replace(at, 2, 1, kLetters[sign]);
}

template <class Call>
void ForEachText(PresetTable& table, Call call)
{
    std::ranges::for_each(table.programNames, call);
    for (Parameter& parameter : table.parameters) {
        call(parameter.name);
        for (Cells& cells : parameter.entries)
            std::ranges::for_each(cells, call);
    }
}

/// Before the programs' cells stand the name, the type and perhaps the order.
size_t HeadCount(const PresetTable& table)
{
    return table.hasOrder ? 3 : 2;
}

std::string Row(const PresetTable& table, Cells heads, const Cells& values)
{
    heads.resize(HeadCount(table));
    heads.insert(heads.end(), values.begin(), values.end());
    return JoinTexts(heads, "\t");
}

class Reader {
public:
    struct EndsEarly {};

    explicit Reader(std::string_view text) : m_lines(SplitLines(text)), m_lastLineIsWhole(text.ends_with('\n')) {}

    PresetTable Read()
    {
        const Cells firstRow = SplitCells(NextLine());
        const std::string& header = firstRow.front();
        m_table.hasOrder = header == kHeaderWithOrder;
        m_table.isColumnFormat = !m_table.hasOrder && header != kHeader;
        m_table.programCount = ReadKeyValue();
        const int parameterCount = ReadKeyValue();
        if (m_table.programCount <= 0 || parameterCount <= 0)
            return m_table;
        NextLine();
        if (!m_table.isColumnFormat)
            m_table.programNames = ValuesOf(SplitCells(NextLine()), 0);
        for (int i = 0; i < parameterCount; ++i)
            m_table.parameters.push_back(m_table.isColumnFormat ? ReadColumnBlock() : ReadTableRow());
        ForEachText(m_table, [](std::string& text) { text = EncodeText(DecodeText(text)); }); // as when typed
        if (firstRow.size() > 1 && firstRow[1] == kEscaped)
            ForEachText(m_table, Unescape);
        return m_table;
    }

private:
    const std::string& NextLine()
    {
        if (m_next == m_lines.size())
            throw EndsEarly();
        return m_lines[m_next++];
    }

    int ReadKeyValue()
    {
        const std::string& line = NextLine();
        return LeadingInt(line.substr(line.find('=') + 1)); // all of a line that has none
    }

    // The table format

    static Cells SplitCells(std::string_view line)
    {
        Cells cells;
        for (size_t start = 0, end = 0; end != line.npos; start = end + 1) {
            end = line.find('\t', start);
            cells.emplace_back(line.substr(start, end - start));
        }
        return cells;
    }

    /// The cells behind the heads. A spreadsheet pads its rows, so empty ones at the end count only up to a length.
    Cells ValuesOf(const Cells& row, size_t length) const
    {
        Cells values;
        for (size_t i = HeadCount(m_table); i < row.size(); ++i)
            values.emplace_back(Trim(row[i]));
        while (values.size() > length && values.back().empty())
            values.pop_back();
        return values;
    }

    /// A row may be short, but not because the file breaks off in it.
    Cells EntryOf(const Cells& row, Parameter::Type type) const
    {
        Cells values = ValuesOf(row, type == Parameter::kString ? m_table.programCount : 0);
        if (std::ssize(values) < m_table.programCount && m_next == m_lines.size() && !m_lastLineIsWhole)
            throw EndsEarly();
        return values;
    }

    Parameter ReadTableRow()
    {
        Cells row = SplitCells(NextLine());
        row.resize(std::max(row.size(), HeadCount(m_table)));
        Parameter parameter{.name = row[0], .order = m_table.hasOrder ? LeadingInt(row[2]) : -1};

        const std::string_view type = Trim(row[1]);
        if (type.starts_with(kTypeNames[Parameter::kFloatArray])) {
            if (!type.ends_with(')'))
                throw EndsEarly();
            parameter.type = Parameter::kFloatArray;
            for (int left = LeadingInt(type.substr(type.find('(') + 1)); left > 0; --left)
                parameter.entries.push_back(EntryOf(SplitCells(NextLine()), parameter.type));
        } else {
            parameter.type = type.starts_with(kTypeNames[Parameter::kString]) ? Parameter::kString : Parameter::kFloat;
            parameter.entries = {EntryOf(row, parameter.type)};
        }
        return parameter;
    }

    // The column format

    Parameter ReadColumnBlock()
    {
        Parameter parameter{.name = NextLine()};
        if (NextLine() == kTypeNames[Parameter::kFloatArray])
            parameter.type = Parameter::kFloatArray;
        const int programs = ReadKeyValue();
        const int entries = parameter.type == Parameter::kFloatArray ? ReadKeyValue() : 1;
        for (int program = 0; entries > 0 && program < programs; ++program) {
            for (int entry = 0; entry < entries; ++entry) {
                if (program == 0)
                    parameter.entries.emplace_back();
                parameter.entries[entry].push_back(NextLine());
            }
        }
        return parameter;
    }

    const Cells m_lines;
    const bool m_lastLineIsWhole;
    size_t m_next = 0;
    PresetTable m_table;
};

} // namespace

std::string PresetTable::ToText() const
{
    PresetTable table = *this;
    std::string header(hasOrder ? kHeaderWithOrder : kHeader);
    bool mustEscape = false;
    ForEachText(table, [&](const std::string& text) { mustEscape |= text.find_first_of(kSeparators) != text.npos; });
    if (mustEscape) {
        ForEachText(table, Escape);
        header.append("\t").append(kEscaped);
    }
    Cells lines = {header, Format("Number of programs = %d", programCount),
                   Format("Number of parameters = %zu", parameters.size()), "",
                   Row(*this, {"Parameter", "Type", "Order"}, table.programNames) + '\t'};
    for (const auto& [name, type, order, entries] : table.parameters) {
        if (type != Parameter::kFloatArray) {
            lines.push_back(Row(*this, {name, kTypeNames[type], Format("%d", order)}, entries.front()));
            continue;
        }
        const std::string sized = Format("%s (%zu)", kTypeNames[type], entries.size());
        lines.push_back(Row(*this, {name, sized, Format("%d\t", order)}, {}));
        for (size_t entry = 0; entry < entries.size(); ++entry)
            lines.push_back(Row(*this, {Format("%zu", entry + 1)}, entries[entry]));
    }
    return JoinTexts(lines) + "\r\n";
}

std::optional<PresetTable> PresetTable::FromText(std::string_view text)
{
    try {
        return Reader(WithoutByteOrderMark(text)).Read();
    } catch (const Reader::EndsEarly&) {
        return {};
    }
}
