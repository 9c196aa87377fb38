#include "components/dsp/wave_files/sfz_text.h"

#include "platform/files/files.h"
#include "platform/files/parse_path.h"
#include "platform/files/paths.h"
#include "platform/files/riff_wave_file.h"
#include "platform/midi/note_names.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <algorithm>
#include <array>
#include <climits>

namespace {

// ---- The opcodes ----------------------------------------------------------------------------------------------------

enum class Syntax { Integer, Note, LoopMode, Real };

struct Opcode {
    std::string_view name;
    Syntax syntax;
    double usual = 0;
    std::string_view busName = name;
};

// clang-format off
constexpr Opcode kOpcodes[] = {
    {"lochan",          Syntax::Integer, 1},    {"hichan",         Syntax::Integer, 16},
    {"lokey",           Syntax::Note,    0},    {"hikey",          Syntax::Note,    127},
    {"lovel",           Syntax::Integer, 0},    {"hivel",          Syntax::Integer, 127},
    {"pitch_keycenter", Syntax::Note,    60},   {"pitch_keytrack", Syntax::Integer, 100},
    {"transpose",       Syntax::Integer},       {"tune",           Syntax::Integer},

    {"loop_start", Syntax::Integer,  0, "loopstart"},   {"loop_end", Syntax::Integer, 0, "loopend"},
    {"loop_mode",  Syntax::LoopMode, 0, "loopmode"},    {"count",    Syntax::Integer, 0, "loopcount"},

    {"volume", Syntax::Real},   {"pan", Syntax::Real},  {"cutoff", Syntax::Real},   {"resonance", Syntax::Real},

    {"ampeg_delay",   Syntax::Real},        {"fileg_delay",   Syntax::Real},
    {"ampeg_attack",  Syntax::Real},        {"fileg_attack",  Syntax::Real},
    {"ampeg_hold",    Syntax::Real},        {"fileg_hold",    Syntax::Real},
    {"ampeg_decay",   Syntax::Real},        {"fileg_decay",   Syntax::Real},
    {"ampeg_sustain", Syntax::Real, 100},   {"fileg_sustain", Syntax::Real, 100},
    {"ampeg_release", Syntax::Real},        {"fileg_release", Syntax::Real},
                                            {"fileg_depth",   Syntax::Real},
    {"amplfo_delay",  Syntax::Real},        {"fillfo_delay",  Syntax::Real},
    {"amplfo_freq",   Syntax::Real},        {"fillfo_freq",   Syntax::Real},
    {"amplfo_depth",  Syntax::Real},        {"fillfo_depth",  Syntax::Real},

    {"effect1", Syntax::Real},  {"effect2", Syntax::Real},
};
// clang-format on

constexpr size_t kOpcodeCount = std::size(kOpcodes);

/// kOpcodeCount for an unknown name.
constexpr size_t IndexOf(std::string_view opcode)
{
    return std::ranges::find(kOpcodes, opcode, &Opcode::name) - kOpcodes;
}

constexpr std::string_view kLoopModes[] = {"one_shot", "loop_continuous", "loop_sustain"};
constexpr int kOneShot = 1, kContinuous = 2;

/// A number, or a name such as c#4.
int ReadNote(std::string_view text)
{
    const int number = LeadingInt(Trim(text));
    return number != 0 ? number : NoteOfName(text);
}

double ReadValue(Syntax syntax, std::string_view text, double before)
{
    switch (syntax) {
    case Syntax::Integer: return LeadingInt(text);
    case Syntax::Note: return ReadNote(text);
    case Syntax::Real: return LeadingReal(text);
    case Syntax::LoopMode: break;
    }
    const auto mode = std::ranges::find(kLoopModes, text);
    return mode == std::end(kLoopModes) ? before : kOneShot + (mode - kLoopModes);
}

// ---- A region, or what a group gives its regions --------------------------------------------------------------------

class CSfzRegion {
public:
    CSfzRegion() { std::ranges::transform(kOpcodes, m_values.begin(), &Opcode::usual); }

    /// Nothing for an unknown opcode.
    void Set(std::string_view opcode, std::string_view text)
    {
        if (opcode == "key") {
            for (const char* note : {"lokey", "hikey", "pitch_keycenter"})
                Set(note, text);
        } else if (const size_t index = IndexOf(opcode); index < kOpcodeCount) {
            m_values[index] = ReadValue(kOpcodes[index].syntax, text, m_values[index]);
            m_unset = false;
        }
        if (opcode == "count")
            Value("loop_mode") = kOneShot;
    }

    void SetSample(const std::string& path)
    {
        m_unset = false;
        m_sample = path;
        const std::optional<SampleLoop> loop = CRiffWaveFile::ReadLoop(m_sample);
        if (!loop)
            return;
        if (Value("loop_start") == 0)
            Value("loop_start") = static_cast<int32_t>(loop->start);
        if (Value("loop_end") == 0)
            Value("loop_end") = static_cast<int32_t>(loop->end + 1);
        Value("loop_mode") = kContinuous;
    }

    void AppendTo(SfzArrays& arrays) const
    {
        if (m_unset)
            return;
        arrays.texts.begin()->second.push_back(m_sample);
        for (size_t index = 0; index < kOpcodeCount; ++index) {
            if (const Opcode& opcode = kOpcodes[index]; opcode.syntax == Syntax::Real)
                arrays.reals.find(opcode.busName)->second.push_back(m_values[index]);
            else
                arrays.integers.find(opcode.busName)->second.push_back(m_values[index]);
        }
    }

private:
    double& Value(std::string_view opcode) { return m_values[IndexOf(opcode)]; }

    bool m_unset = true;
    std::string m_sample;
    std::array<double, kOpcodeCount> m_values;
};

// ---- The text -------------------------------------------------------------------------------------------------------

/// Takes what stands before the next separator off a text, and the separator with it.
std::string_view TakeUntil(std::string_view& text, char separator)
{
    const std::string_view piece = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(piece.size() + 1, text.size()));
    return piece;
}

class SfzParser {
public:
    explicit SfzParser(std::string_view folder) : m_folder(folder) {}

    std::optional<SfzArrays> Parse(std::string_view text) &&
    {
        while (!text.empty())
            if (!ParseLine(Trim(TakeUntil(text, '\n'))))
                return std::nullopt;
        EndRegion();
        return std::move(m_arrays);
    }

private:
    /// Only spaces separate.
    static std::string_view TakeToken(std::string_view& line) { return Trim(TakeUntil(line, ' ')); }

    bool ParseLine(std::string_view line)
    {
        while (!line.empty()) {
            std::string_view token = TakeToken(line);
            if (token.starts_with("//"))
                break;
            if (token == "<region>" || token == "<group>") {
                EndRegion();
                m_record = token == "<group>" ? &m_group : &(m_region = m_group);
            } else if (m_record && token.find('=') != std::string_view::npos) {
                if (const std::string_view opcode = TakeUntil(token, '='); opcode != "sample")
                    m_record->Set(opcode, token);
                else if (!ParseSample(token, line))
                    return false;
            }
        }
        return true;
    }

    /// The name may have spaces: it goes on to the token with the extension.
    bool ParseSample(std::string_view token, std::string_view& line)
    {
        std::string name(token);
        while (ToUpper(token).find(".WAV") == std::string::npos) {
            if (line.empty())
                return false;
            token = TakeToken(line);
            (name += ' ') += token;
        }
        const CParsePath path(name);
        const std::string behindFolder = path.IsRelative() ? path.MakeAbsolute(m_folder) : JoinTexts(m_folder, name);
        const bool isWhole = NativePath(name).starts_with('/') && !FileExists(behindFolder) && FileExists(name);
        const std::string& sample = isWhole ? name : behindFolder;
        m_record->SetSample(sample.size() < PATH_MAX ? m_files.Find(sample) : ""); // each region of a group has a copy
        return true;
    }

    void EndRegion()
    {
        if (m_record == &m_region)
            m_region.AppendTo(m_arrays);
    }

    std::string m_folder;
    FinderInAnyCase m_files;
    SfzArrays m_arrays;
    CSfzRegion m_group, m_region;   ///< a second group starts from the values of the first
    CSfzRegion* m_record = nullptr; ///< the one that opcodes go to
};

} // namespace

SfzArrays::SfzArrays()
{
    texts["sample"];
    for (const Opcode& opcode : kOpcodes) {
        if (opcode.syntax == Syntax::Real)
            reals[std::string(opcode.busName)];
        else
            integers[std::string(opcode.busName)];
    }
}

std::optional<SfzArrays> ParseSfz(std::string_view text, std::string_view folder)
{
    return SfzParser(folder).Parse(WithoutByteOrderMark(text));
}
