#include "effect.h"

#include <algorithm>
#include <cmath>
#include <thread>
#include <utility>

using channel::Request;
using vst::Command;
using vst::Query;

namespace {

/// Between two blocks of a host that plays.
constexpr std::chrono::milliseconds kLongestPause(1000);
/// With the window open, or in a bounce, a program that dies again and again is started no sooner, or the host would
/// hang.
constexpr std::chrono::seconds kRestartPause(10);

/// The program is another process, and what it says of itself may be nonsense.
channel::Identity WithinBounds(channel::Identity identity)
{
    identity.inputs = std::clamp(identity.inputs, 0, channel::kMostChannels);
    identity.outputs = std::clamp(identity.outputs, 0, channel::kMostChannels);
    identity.programs = std::clamp(identity.programs, 0, channel::kMostPrograms);
    identity.parameters = std::clamp(identity.parameters, 0, channel::kMostParameters);
    return identity;
}

} // namespace

AEffect* Effect::Open(VstCall host)
{
    std::unique_ptr<Child> child = Child::Start();
    return child ? &(new Effect(host, std::move(child)))->m_effect : nullptr;
}

Effect::Effect(VstCall host, std::unique_ptr<Child> child)
    : m_host(host), m_child(child.get()),
      m_identity(WithinBounds(Shared().identity)), m_editorRect{0, 0, m_identity.panelHeight, m_identity.panelWidth}
{
    m_children.push_back(std::move(child));
    m_effect.object = this;
    m_effect.id = m_identity.id;
    m_effect.version = m_identity.version;
    m_effect.numPrograms = m_identity.programs;
    m_effect.numParams = m_identity.parameters;
    m_effect.numInputs = m_identity.inputs;
    m_effect.numOutputs = m_identity.outputs;
    m_effect.latency = Shared().latency;
    m_effect.flags = AEffect::kCanReplace | AEffect::kHasChunk | (m_identity.hasPanel ? AEffect::kHasEditor : 0) |
                     (m_identity.isInstrument ? AEffect::kIsSynth : 0);

    m_effect.dispatcher = [](AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* data, float number) {
        return Of(effect).Dispatch(Command{opcode}, index, value, data, number);
    };
    m_effect.process = [](AEffect* effect, float** inputs, float** outputs, int32_t frames) {
        Of(effect).Process(inputs, outputs, frames, Output::Add);
    };
    m_effect.processReplacing = [](AEffect* effect, float** inputs, float** outputs, int32_t frames) {
        Of(effect).Process(inputs, outputs, frames, Output::Replace);
    };
    m_effect.setParameter = [](AEffect* effect, int32_t index, float value) { Of(effect).SetParameter(index, value); };
    m_effect.getParameter = [](AEffect* effect, int32_t index) {
        const channel::Parameter* parameter = Of(effect).FindParameter(index);
        return parameter ? parameter->setting.load().value : 0.0f;
    };
}

intptr_t Effect::Dispatch(Command command, int index, intptr_t value, void* data, float number)
{
    constexpr int kVstVersion = 2400;
    char* const text = static_cast<char*>(data);
    const auto copy = [text](const auto& source) {
        if (text)
            source.CopyTo(text);
        return true;
    };
    const channel::Parameter* parameter = FindParameter(index);

    switch (command) {
    case Command::Close: delete this; return 1;
    case Command::SetBlockSize: m_blockSize = value; return 1;
    case Command::SetSampleRate:
        if (!(number >= 1 && number < 1e7f))
            return 0;
        m_sampleRate = number;
        return GetChild().Ask({Request::SetSampleRate, std::lround(number)}).has_value();
    case Command::MainsChanged:
        if (!value)
            return 0;
        Revive();
        if (m_identity.takesMidi)
            CallHost(Query::WantMidi, 0, 1);
        return GetChild().Ask({Request::Restart}).has_value();
    case Command::ProcessEvents: TakeEvents(*static_cast<const VstEvents*>(data)); return 1;

    case Command::SetProgram: SetProgram(value); return 1;
    case Command::GetProgram: return Shared().currentProgram;
    case Command::GetProgramName: return GetProgramName(Shared().currentProgram, text);
    case Command::GetProgramNameIndexed: return GetProgramName(index, text);
    case Command::SetProgramName:
        return text && GetChild().Ask({Request::SetProgramName, 0, Bytes(text, text + std::string_view(text).size())});
    case Command::GetChunk: return GetChunk(static_cast<void**>(data));
    case Command::SetChunk: {
        Revive(); // or the old values would come back with it
        const ByteSpan chunk(static_cast<uint8_t*>(data), data && value > 0 ? value : 0);
        index == vst::kCurrentProgram ? SetProgramFromChunk(chunk) : SetChunk(chunk);
        return 1;
    }

    case Command::CanBeAutomated: return parameter != nullptr;
    case Command::GetParamName: return parameter && copy(parameter->name);
    case Command::GetParamLabel: return parameter && copy(parameter->label);
    case Command::GetParamDisplay: GetChild().CatchUp(); return parameter && copy(parameter->display);

    case Command::EditGetRect: *static_cast<ERect**>(data) = &m_editorRect; return 1;
    case Command::EditOpen:
        m_editorParent = reinterpret_cast<intptr_t>(data);
        return Revive() || GetChild().Ask({Request::OpenEditor, m_editorParent});
    case Command::EditClose: m_editorParent = 0; return GetChild().Ask({Request::CloseEditor}).has_value();
    case Command::EditIdle:
        if (m_editorParent)
            ReviveNowAndThen();
        if (Clock::now() - m_lastCall.load() > kLongestPause)
            TellHostOfChanges();
        if (Shared().programsChanged.exchange(false)) // hosts do too much on this call for the audio thread to make it
            CallHost(Query::UpdateDisplay);
        return 1;

    case Command::GetCategory: return m_identity.isInstrument ? vst::kSynth : vst::kEffect;
    case Command::GetEffectName:
    case Command::GetProductString: return copy(m_identity.name);
    case Command::GetVendorString: return copy(m_identity.vendor);
    case Command::GetVendorVersion: return m_identity.version;
    case Command::GetVstVersion: return kVstVersion;
    case Command::CanDo: return text ? CanDo(text) : 0;
    default: return 0;
    }
}

/// 1 for yes, -1 for no, 0 for "what is that?"
intptr_t Effect::CanDo(std::string_view ability) const
{
    if (ability == "receiveVstEvents" || ability == "receiveVstMidiEvent")
        return m_identity.takesMidi ? 1 : -1;
    if (ability == "sendVstEvents" || ability == "sendVstMidiEvent")
        return m_identity.sendsMidi ? 1 : -1;
    return ability == "receiveVstTimeInfo";
}

// Programs and parameters

intptr_t Effect::GetChunk(void** address)
{
    Revive();
    std::optional<channel::Message> answer = GetChild().Ask({Request::GetChunk});
    if (!answer && GetChild().HasGone()) // it hangs, and may come back
        if (const std::unique_ptr<Child> replacement = StartReplacement())
            answer = replacement->Ask({Request::GetChunk});
    if (answer)
        KeepChunk(std::move(answer->data));
    *address = m_chunk.data();
    return m_chunk.size();
}

/// Another program, with what is known of this one: the last chunk, and the values, which lie in the shared memory even
/// when the program has died.
std::unique_ptr<Child> Effect::StartReplacement() const
{
    std::unique_ptr<Child> replacement = Child::Start();
    if (!replacement)
        return nullptr;
    replacement->Ask({Request::SetSampleRate, std::lround(m_sampleRate)});
    if (!m_chunk.empty())
        replacement->Ask({Request::SetChunk, 0, m_chunk});
    replacement->Post({channel::Change::kProgram, static_cast<float>(Shared().currentProgram)});
    for (int index = 0; index < m_identity.parameters; ++index)
        replacement->Post({index, Shared().parameters[index].setting.load().value});
    return replacement;
}

/// If the program has died, another takes its place, and tells the user. Answers whether it does.
bool Effect::Revive()
{
    if (Scheduling::OfThisThread().IsRealTime())
        return false;
    const std::scoped_lock lock(m_reviving);
    if (!GetChild().IsDead())
        return false;
    m_lastRestart = Clock::now();
    std::unique_ptr<Child> replacement = StartReplacement();
    if (!replacement)
        return false;
    if (m_editorParent)
        replacement->Ask({Request::OpenEditor, m_editorParent});
    replacement->Ask({Request::TellOfCrash});
    m_child = replacement.get();
    m_children.push_back(std::move(replacement));
    return true;
}

/// A bounce may be on a real-time thread, whose requests wait for no answer. So another thread makes them.
void Effect::ReviveNowAndThen()
{
    if (!GetChild().IsDead() || Clock::now() - m_lastRestart.load() <= kRestartPause)
        return;
    std::thread([this] {
        Scheduling{}.ApplyTo(ThisThread());
        Revive();
    }).join();
}

void Effect::SetChunk(ByteSpan chunk)
{
    channel::Message request{Request::SetChunk, 0, Bytes(chunk.begin(), chunk.end())};
    if (const std::optional<channel::Message> answer = GetChild().Ask(request); !answer || answer->number)
        KeepChunk(std::move(request.data));
}

/// A bounce, on another thread, may be giving the last one to a program that it starts.
void Effect::KeepChunk(Bytes chunk)
{
    const std::scoped_lock lock(m_reviving);
    m_chunk = std::move(chunk);
}

/// Hosts save a preset in the same way as all programs, but load it into one.
void Effect::SetProgramFromChunk(ByteSpan chunk)
{
    if (GetChild().Ask({Request::SetProgramFromChunk, 0, Bytes(chunk.begin(), chunk.end())})) {
        void* all = nullptr;
        GetChunk(&all); // to know it
    }
}

void Effect::SetProgram(intptr_t program)
{
    if (program < 0 || program >= m_identity.programs)
        return;
    Revive();
    Shared().currentProgram = program;
    GetChild().Post({channel::Change::kProgram, static_cast<float>(program)});
    GetChild().CatchUp(); // the host will ask for the new values at once
}

bool Effect::GetProgramName(int program, char* name) const
{
    const bool exists = name && program >= 0 && program < m_identity.programs;
    if (exists)
        Shared().programNames[program].CopyTo(name);
    return exists;
}

channel::Parameter* Effect::FindParameter(int index) const
{
    return index >= 0 && index < m_identity.parameters ? &Shared().parameters[index] : nullptr;
}

void Effect::SetParameter(int index, float value)
{
    // Some hosts answer a change by setting it, which would pull back a knob that has moved on since.
    if (FindParameter(index) && std::isfinite(value) && index != m_parameterBeingTold)
        GetChild().Post({index, value});
}

// Towards the host

/// Called from the audio thread, and from the editor's idle time only while no blocks are played: a host that records
/// automation may know the song's position on its audio thread alone.
void Effect::TellHostOfChanges()
{
    if (m_telling.test_and_set())
        return;
    Shared().toHost.Drain([this](const channel::Change& change) {
        if (FindParameter(change.parameter))
            TellHostOf(change);
    });
    if (const int32_t latency = Shared().latency; std::exchange(m_effect.latency, latency) != latency)
        CallHost(Query::IoChanged);
    m_telling.clear();
}

/// A host that records automation wants to know for how long a hand is on the knob.
void Effect::TellHostOf(const channel::Change& change)
{
    const int parameter = change.parameter;
    const bool wasHeld = parameter == m_parameterHeld;
    if (change.isHeld && !wasHeld) {
        if (m_parameterHeld >= 0)
            CallHost(Query::EndEdit, m_parameterHeld);
        CallHost(Query::BeginEdit, parameter);
        m_parameterHeld = parameter;
    }
    m_parameterBeingTold = parameter;
    CallHost(Query::Automate, parameter, 0, nullptr, change.value);
    m_parameterBeingTold = -1;
    if (wasHeld && !change.isHeld) {
        CallHost(Query::EndEdit, parameter);
        m_parameterHeld = -1;
    }
}

intptr_t Effect::CallHost(Query query, int index, intptr_t value, void* data, float number)
{
    return m_host(&m_effect, static_cast<int32_t>(query), index, value, data, number);
}

// The library's entry, by both of its names

extern "C" AEffect* VSTPluginMain(VstCall host)
{
    return Effect::Open(host);
}

extern "C" AEffect* OldPluginMain(VstCall host) asm("main") __attribute__((alias("VSTPluginMain")));
