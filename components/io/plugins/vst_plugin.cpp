#include "components/io/plugins/vst_plugin.h"

#include "platform/files/archive.h"
#include "platform/scope.h"
#include "platform/threads/timer.h"

#include <algorithm>
#include <cmath>

using vst::Command;
using vst::Query;

namespace {

/// Far longer than the interface allows, since plug-ins don't keep to that.
using TextBuffer = std::array<char, 256>;

/// With its MIDI connector, as many as a record can count.
constexpr int kMostChannels = 254;

/// A plug-in asks its first questions before it has an effect in which we could leave our address.
thread_local CVSTPlugin* beingLoaded = nullptr;

intptr_t AnswerAlways(Query query, void* data)
{
    constexpr std::string_view kName = "Velomander";
    char* const text = static_cast<char*>(data);
    switch (query) {
    case Query::Version: return 7;
    case Query::CurrentId: return 0x616F6678;
    case Query::ProcessEvents: return 1;
    case Query::TempoAt: return 960'000;
    case Query::GetParameterQuantization: return 1001;
    case Query::NeedIdle: return 1;
    case Query::GetBlockSize: return CVSTPlugin::kBlockSize;
    case Query::GetProcessLevel: return SimulatedTime::Rules() ? vst::kOffline : 0;
    case Query::GetVendorVersion: return 90;
    case Query::GetLanguage: return 1;
    case Query::GetVendorString:
    case Query::GetProductString:
        if (text)
            text[kName.copy(text, kName.size())] = 0;
        return 0;
    case Query::CanDo: {
        const std::string_view ability = text ? text : "";
        return ability == "sendVstEvents" || ability == "sendVstMidiEvent" ? 1 : -1;
    }
    default: return 0;
    }
}

} // namespace

CVSTPlugin::CVSTPlugin(Owner& owner, float sampleRate) : m_owner(owner), m_timeInfo{.sampleRate = sampleRate} {}

CVSTPlugin::~CVSTPlugin()
{
    if (!m_effect)
        return;
    m_effect->user = nullptr;
    Dispatch(Command::MainsChanged, 0, false);
    Dispatch(Command::Close);
}

CVSTPlugin::Result CVSTPlugin::Load(const std::string& path)
{
    const KeepNumbersPlain numbers;
    const ScopedValue loading(beingLoaded, this);
    if (!m_library.emplace(path).IsLoaded())
        return Result::NoLibrary;
    VstEntry entry = nullptr;
    for (const char* name : vst::kEntryNames)
        entry = entry ? entry : m_library->Find<VstEntry>(name);
    if (!entry)
        return Result::NoEntry;
    AEffect* effect = entry(HostCallback);
    if (!effect || effect->magic != AEffect::kMagic)
        return Result::NoEffect;

    m_effect = effect;
    m_effect->user = this;
    Dispatch(Command::Open);
    Dispatch(Command::SetSampleRate, 0, 0, nullptr, m_timeInfo.sampleRate);
    for (const int blockSize : {11'025, kBlockSize}) {
        Dispatch(Command::SetBlockSize, 0, blockSize);
        Dispatch(Command::MainsChanged, 0, true);
    }
    AskForText(Command::GetEffectName);
    m_inputCount = std::max(m_effect->numInputs, 0);
    m_outputCount = std::max(m_effect->numOutputs, 0);
    return std::max(m_inputCount, m_outputCount) <= kMostChannels ? Result::Loaded : Result::NoEffect;
}

// From the host to the plug-in

intptr_t CVSTPlugin::Dispatch(Command command, int index, intptr_t value, void* data, float number) const
{
    return m_effect->dispatcher(m_effect, static_cast<int32_t>(command), index, value, data, number);
}

std::string CVSTPlugin::AskForText(Command command, int index) const
{
    TextBuffer text{};
    Dispatch(command, index, 0, text.data());
    return {text.begin(), std::ranges::find(text, 0)};
}

bool CVSTPlugin::CanDo(const std::string& ability) const
{
    TextBuffer text{};
    ability.copy(text.data(), text.size() - 1);
    return static_cast<int32_t>(Dispatch(Command::CanDo, 0, 0, text.data())) > 0;
}

Bytes CVSTPlugin::GetState() const
{
    if (Has(AEffect::kHasChunk)) {
        const uint8_t* chunk = nullptr;
        const int32_t size = Dispatch(Command::GetChunk, 0, 0, &chunk);
        return chunk && size > 0 ? Bytes(chunk, chunk + size) : Bytes();
    }
    ArchiveWriter values;
    for (int parameter = 0; parameter < m_effect->numParams; ++parameter)
        values.WriteFloat(m_effect->getParameter(m_effect, parameter));
    return values.Written();
}

void CVSTPlugin::SetState(Bytes state) const
{
    if (Has(AEffect::kHasChunk)) {
        const size_t size = state.size();
        state.push_back(0); // some read it as a text, and heed no size
        if (size > 0)
            Dispatch(Command::SetChunk, 0, size, state.data());
        return;
    }
    ArchiveReader values(state);
    for (int parameter = 0; parameter < m_effect->numParams && values.BytesLeft() >= sizeof(float); ++parameter)
        if (const float value = values.ReadFloat(); std::isfinite(value))
            m_effect->setParameter(m_effect, parameter, std::clamp(value, 0.0f, 1.0f));
}

void CVSTPlugin::SetSampleRate(float rate)
{
    m_timeInfo.sampleRate = rate;
    Dispatch(Command::MainsChanged, 0, false);
    Dispatch(Command::SetSampleRate, 0, 0, nullptr, rate);
    Dispatch(Command::MainsChanged, 0, true);
}

void CVSTPlugin::Process(float** inputs, float** outputs, int frames) noexcept
{
    for (float* output : std::span(outputs, m_outputCount)) // the older of the two calls adds to them
        std::fill_n(output, frames, 0.0f);
    if (const VstProcess process = Has(AEffect::kCanReplace) ? m_effect->processReplacing : m_effect->process)
        process(m_effect, inputs, outputs, frames);
    m_timeInfo.samplePosition += frames;
}

// From the plug-in to the host

intptr_t CVSTPlugin::HostCallback(AEffect* effect, int32_t opcode, int32_t index, intptr_t, void* data, float number)
{
    CVSTPlugin* plugin = beingLoaded ? beingLoaded : effect ? static_cast<CVSTPlugin*>(effect->user) : nullptr;
    return plugin ? plugin->Answer(Query{opcode}, index, data, number) : AnswerAlways(Query{opcode}, data);
}

intptr_t CVSTPlugin::Answer(Query query, int index, void* data, float number)
{
    switch (query) {
    case Query::GetTime: return reinterpret_cast<intptr_t>(&m_timeInfo);
    case Query::GetSampleRate: return m_timeInfo.sampleRate;
    case Query::Automate: m_owner.OnPluginAutomation(index, number); return 0;
    case Query::UpdateDisplay: m_owner.OnPluginDisplayUpdate(); return 1;
    case Query::IoChanged: m_owner.OnPluginLatencyChange(); return 1;
    case Query::ProcessEvents:
        if (const auto* list = static_cast<const VstEvents*>(data))
            for (const VstEvent* event : std::span(list->events, std::max(list->count, 0)))
                if (event->type == VstEvent::kMidi)
                    m_owner.SendMidiFromPlugin(*reinterpret_cast<const VstMidiEvent*>(event));
        return 1;
    default: return AnswerAlways(query, data);
    }
}
