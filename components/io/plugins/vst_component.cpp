#include "components/io/plugins/vst_component.h"

#include "components/io/plugins/libraries.h"
#include "components/io/plugins/vst_editor.h"
#include "components/io/plugins/vst_streams.h"
#include "engine/devices/midi/short_message.h"
#include "engine/streams/stream_engine.h"
#include "model/editing/user_edit.h"
#include "model/file/record_context.h"
#include "model/host.h"
#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/messages.h"

CInstVst2::CInstVst2(const Placement& placement) : CInstStreamProbe(placement) {}

CInstVst2::~CInstVst2() = default;

// ---- Loading --------------------------------------------------------------------------------------------------------

bool CInstVst2::LoadPlugin(const std::string& name)
{
    const std::string path = FindLibrary(GetVstFolders(GetAppSettings().pluginsFolder), name);
    auto plugin = std::make_unique<CVSTPlugin>(static_cast<Owner&>(*this), GetSynth().GetSampleRate());
    if (!m_fileName.empty() || path.empty() || plugin->Load(path) != CVSTPlugin::Result::Loaded)
        return false;
    try {
        m_streams = std::make_unique<VstStreams>(StreamsOf(GetSynth()), *plugin);
    } catch (const LowMemoryFull&) {
        TellThatLowMemoryIsFull();
        return false;
    }
    m_plugin = std::move(plugin);
    m_fileName = name;

    const bool takesMidi = m_plugin->CanReceiveMidi() || m_plugin->Has(AEffect::kIsSynth);
    const bool sendsMidi = m_plugin->CanSendMidi();
    AddConnectors(ConnectorType::Midi, takesMidi, sendsMidi);
    AddConnectors(ConnectorType::Mono, m_plugin->InputCount(), m_plugin->OutputCount());
    Recompile(m_streams->GlueText(takesMidi, sendsMidi));
    return true;
}

void CInstVst2::AddConnectors(ConnectorType type, int inputs, int outputs)
{
    const Point firstOutput = m_plugin ? Point{14, 3} : Point{8, 1};
    while (inputs-- > 0)
        AddInput(std::make_unique<CInstInput>(*this, Pin{type, 0, firstOutput.y + 2 * InputCount()}));
    while (outputs-- > 0)
        AddOutput(std::make_unique<CInstOutput>(*this, Pin{type, firstOutput.x, firstOutput.y + 2 * OutputCount()}));
}

void CInstVst2::SaveExtra(ArchiveWriter& archive)
{
    // Undo leaves a plug-in as it is, and one with samples may need a while to tell its state.
    const bool isForUndo = IsFor(RecordContext::Purpose::Undo, archive);
    const Bytes state = isForUndo ? Bytes() : m_plugin ? m_plugin->GetState() : m_unreadState;
    archive.WriteI32(state.size());
    archive.WriteBytes(state);
    archive.WriteText(m_fileName);
    archive.WriteU8(InputCount());
    archive.WriteU8(OutputCount());
}

void CInstVst2::LoadExtra(ArchiveReader& archive, int)
{
    const ByteSpan recorded = archive.ReadBytes(archive.ReadCount(1));
    Bytes state(recorded.begin(), recorded.end());
    const std::string name = archive.ReadText();
    const int inputs = archive.ReadU8();
    const int outputs = archive.ReadU8();
    if (name.empty() || !m_fileName.empty()) // it has one plug-in in its life
        return;

    if (!GetSynth().IsAtRest() && LoadPlugin(name)) {
        m_plugin->SetState(std::move(state));
        ShowEditor(true);
        if (InputCount() != inputs || OutputCount() != outputs)
            ShowMessage("The VST plugin " + name + " has other connectors than when this was saved. Check its links.");
    } else {
        m_fileName = name;
        m_unreadState = std::move(state);
        AddConnectors(ConnectorType::Template, inputs, outputs);
        ReportMissing();
    }
}

// ---- Life -----------------------------------------------------------------------------------------------------------

void CInstVst2::Register()
{
    CInstStreamProbe::Register();
    OnSampleRateChange(); // it may have missed one
}

void CInstVst2::Unregister()
{
    ReleaseKeys();
    if (m_editor)
        m_editor->Hide();
    CInstStreamProbe::Unregister();
}

void CInstVst2::OnSampleRateChange()
{
    if (!m_plugin || m_plugin->TimeInfo().sampleRate == GetSynth().GetSampleRate())
        return;
    const std::scoped_lock lock(GetSynth().EngineLock());
    m_plugin->SetSampleRate(GetSynth().GetSampleRate());
}

// ---- Streams --------------------------------------------------------------------------------------------------------

void CInstVst2::R2L_AllocateOffsets(int id, DataLayout& layout, int out)
{
    const ScopedValue before(m_tasksBefore, layout.BufferTasks().size());
    CInstStreamProbe::R2L_AllocateOffsets(id, layout, out);
}

void CInstVst2::AllocateExtra(DataLayout& layout)
{
    if (!m_streams)
        return;
    m_streams->Restart(layout.BufferTasks().subspan(m_tasksBefore));
    layout.AddBufferTask(*m_streams);
    layout.AddMemory(*this, *m_streams);
}

int CInstVst2::GetLatency() const
{
    return m_streams ? m_streams->GetLatency() : 0;
}

void CInstVst2::L2R_ReLinkAll(int id, int)
{
    if (!m_relinkPass.Enter(id))
        return;
    const int adaptation = NewTriggerId();
    for (const auto& input : Inputs())
        if (input->GetType() == ConnectorType::Mono)
            input->SetInOutType(adaptation, ConnectorType::Mono);
}

// ---- To the plug-in -------------------------------------------------------------------------------------------------

void CInstVst2::L2R_Midi(int, const MidiMessage& message, int)
{
    const midi::CShortMsg wire(message);
    if (!m_streams || wire.Wire().empty())
        return;
    m_heldKeys.Follow(message);
    VstMidiEvent event{};
    std::ranges::copy(wire.Wire(), event.bytes);
    m_streams->QueueMidiEvent(event);
}

void CInstVst2::ReleaseKeys()
{
    for (const MidiMessage& release : m_heldKeys.TakeReleases())
        L2R_Midi(NewTriggerId(), release, 0);
}

void CInstVst2::OnInputLinksChanged(int in)
{
    if (In(in).GetType() == ConnectorType::Midi && !In(in).IsLinked()) // no note-off can come any more
        ReleaseKeys();
}

const VstParameterInfo* CInstVst2::R2L_GetVstInfo(int, int parameter, int)
{
    if (!m_plugin)
        return &m_parameterInfo;
    AEffect& effect = m_plugin->Effect();
    const bool exists = parameter >= 0 && parameter < effect.numParams;
    const auto text = [&](vst::Command which) {
        return exists ? m_plugin->AskForText(which, parameter) : "Out of range";
    };
    m_parameterInfo = {exists ? effect.getParameter(&effect, parameter) : 0, text(vst::Command::GetParamName),
                       text(vst::Command::GetParamLabel), text(vst::Command::GetParamDisplay)};
    return &m_parameterInfo;
}

bool CInstVst2::R2L_GetVstCanDo(int, const std::string& ability, int)
{
    return m_plugin && m_plugin->CanDo(ability);
}

// ---- From the plug-in -----------------------------------------------------------------------------------------------

void CInstVst2::SendMidiFromPlugin(const VstMidiEvent& event) noexcept
{
    Post({Notice::kMidi, {event.bytes[0], event.bytes[1], event.bytes[2]}});
}

void CInstVst2::OnPluginAutomation(int parameter, float value) noexcept
{
    Post({.kind = Notice::kAutomation, .parameter = parameter, .value = value});
}

void CInstVst2::Post(const Notice& notice) noexcept
{
    {
        const std::scoped_lock lock(m_posting);
        m_notices.Push(notice);
    }
    m_bell.Ring();
}

void CInstVst2::Deliver(const Notice& notice)
{
    m_displayUpdates += notice.kind == Notice::kDisplay;
    const bool isChange = notice.kind == Notice::kAutomation || notice.kind == Notice::kDisplay;
    if (isChange && m_editor && m_editor->IsOpenToUser()) // it may be open since a save
        NoteChangeWithoutUndo(*this);
    if (!IsLive() || OutputCount() == 0)
        return;
    const int id = NewTriggerId();
    if (notice.kind == Notice::kLatency) {
        const int latency = m_plugin->Effect().latency;
        if (std::exchange(m_latencyTold, latency) != latency) { // or it has changed something else
            GetSynth().Compile();                               // which adds up the latencies of those in a row
            CurrentHost().OnHostedLatencyChange();
        }
    } else if (notice.kind == Notice::kDisplay) {
        Out(0).SendTrigger(id);
    } else if (notice.kind == Notice::kAutomation) {
        for (int out = 0; out < OutputCount(); ++out)
            Out(out).SetVstParameter(id, notice.parameter, notice.value);
    } else if (Out(0).GetType() == ConnectorType::Midi) {
        Out(0).Midi(id, midi::CShortMsg(notice.midi).ToMessage());
    }
}
