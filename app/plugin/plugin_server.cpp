#include "app/plugin/plugin_server.h"

#include "app/export/plugin_identity.h"
#include "app/module_block.h"
#include "asm/tables/shared_tables.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "components/io/plugins/vst_component.h"
#include "components/io/presets/preset_manager.h"
#include "engine/devices/devices.h"
#include "engine/host/host_channels.h"
#include "engine/host/host_values.h"
#include "engine/streams/stream_engine.h"
#include "model/module/module.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/files/mapped_file.h"
#include "platform/messages.h"
#include "platform/widgets/dialogs.h"

#include <fcntl.h>
#include <sys/eventfd.h>

using channel::Message;
using channel::Request;

namespace {

LoadedModule LoadForHost(ByteSpan file)
{
    LoadedModule module = LoadModuleFile(file, GetComponentFactory(), {.role = CSynth::Role::Player});
    AddPluginChannels(*module.synth);
    module.synth->Service<HostValues>().SetEditorOpen(false);
    return module;
}

/// The programs that a schematic's plug-ins start inherit the list, with a path in each line.
void JoinOuterPlugins(const std::string& file)
{
    constexpr char kList[] = "VELOMANDER_OUTER_PLUGINS";
    const char* const list = std::getenv(kList);
    const std::string outer = list ? list : "", own = '\n' + file + '\n';
    if (outer.find(own) != outer.npos)
        throw std::runtime_error(file + " hosts itself, and would start programs without end.");
    setenv(kList, (outer + own).c_str(), true);
}

} // namespace

void PluginServer::Serve(const std::string& file)
{
    const std::unique_ptr<channel::Shared, decltype(&channel::Unmap)> shared(channel::Map(channel::kMemory),
                                                                             channel::Unmap);
    if (!shared)
        throw std::runtime_error("Only the stub of an exported plug-in starts the program in this way.");
    for (const int descriptor : {channel::kSocket, channel::kMemory, channel::kBell})
        fcntl(descriptor, F_SETFD, FD_CLOEXEC); // a program that the schematic starts would keep the socket open
    JoinOuterPlugins(file);
    SetProgramFile(file);
    SetWavetableFolder(GetPluginFolder);

    const MappedFile plugin(file);
    const Bytes moduleFile = ReadModuleBlock(plugin.Content(), kPluginEntry).value_or(Bytes());
    const auto identity =
        PluginIdentity::Load(ReadModuleBlock(plugin.Content(), PluginIdentity::kEntry).value_or(Bytes()));

    PluginServer server(*shared, moduleFile, identity);
    while (server.m_isServing)
        Application::Run(); // which also ends with the last message box
}

PluginServer::PluginServer(channel::Shared& shared, ByteSpan moduleFile, const PluginIdentity& identity)
    : m_shared(shared), m_module(LoadForHost(moduleFile)), m_synth(*m_module.synth), m_presets(shared, m_synth),
      m_player(m_synth, [this] { m_presets.ApplyChanges(); }), m_audio(shared, m_player)
{
    Introduce(identity);
    m_player.Restart();
    ShowLatency();
    m_audio.Start();
    m_isServing = channel::Send(channel::kSocket, {Request::Start});
}

void PluginServer::Introduce(const PluginIdentity& given)
{
    const auto channels = [](const auto& roster) {
        return std::min<int>(roster.Members().size(), channel::kMostChannels);
    };
    const CInstCustom& root = m_synth.Root();
    channel::Identity& identity = m_shared.identity;
    identity.name = given.name;
    identity.vendor = given.vendor;
    identity.id = given.PackedId();
    identity.version = given.version;
    identity.isInstrument = given.isInstrument;
    identity.takesMidi = root.FindInstByKind(Kind::ExternalMidiIn);
    identity.sendsMidi = root.FindInstByKind(Kind::ExternalMidiOut);
    identity.inputs = channels(m_synth.Service<HostInputs>().ofPlugin);
    identity.outputs = channels(StreamsOf(m_synth).PluginOutputs());
    identity.panelWidth = m_module.header.panelSize.width;
    identity.panelHeight = m_module.header.panelSize.height;
    identity.hasPanel = root.Panels().Current() && identity.panelWidth > 0 && identity.panelHeight > 0;
}

// ---- From the host --------------------------------------------------------------------------------------------------

void PluginServer::OnBell()
{
    eventfd_t rings;
    eventfd_read(channel::kBell, &rings);
    m_presets.ApplyChanges();
}

void PluginServer::OnRequest()
{
    const std::optional<Message> request = channel::Receive(channel::kSocket);
    if (request && channel::Send(channel::kSocket, Fulfil(*request)))
        return;
    m_isServing = false;
    Application::Quit();
}

Message PluginServer::Fulfil(const Message& request)
{
    m_presets.ApplyChanges(); // which the host has made before
    Message answer{request.request};
    switch (request.request) {
    case Request::Start:
    case Request::CatchUp: break;
    case Request::SetSampleRate: m_player.SetSampleRate(request.number); break;
    case Request::Restart: m_player.Restart(); break;
    case Request::SetProgramName: m_presets.NameProgram(std::string(AsText(request.data))); break;
    case Request::GetChunk: answer.data = m_presets.SaveChunk(); break;
    case Request::SetChunk: answer.number = m_presets.Load(request.data, &CInstPresetManager::LoadChunk); break;
    case Request::SetProgramFromChunk:
        answer.number = m_presets.Load(request.data, &CInstPresetManager::LoadProgram);
        break;
    case Request::OpenEditor: OpenEditor(request.number); break;
    case Request::CloseEditor: CloseEditor(); break;
    case Request::TellOfCrash:
        ShowMessage(m_module.header.title +
                    " has crashed, and was started again.\n"
                    "The knobs that your studio sees are as they were. Anything else may have to be set again.");
        break;
    }
    m_presets.Publish();
    ShowLatency();
    return answer;
}

void PluginServer::OpenEditor(uintptr_t parent)
{
    if (!m_shared.identity.hasPanel)
        return;
    m_editor.emplace(m_module.header.panelSize);
    m_editor->SetZoom(kNaturalZoom); // the size that the host was told
    m_editor->Attach(m_synth);
    m_editor->GetWindow().ShowInside(parent);
    m_synth.Service<HostValues>().SetEditorOpen(true);
}

void PluginServer::CloseEditor()
{
    CancelDialogs();
    m_editor.reset();
    m_synth.Service<HostValues>().SetEditorOpen(false);
}

// ---- To the host ----------------------------------------------------------------------------------------------------

void PluginServer::SendMidi(const MidiMessage& message)
{
    if (m_isServing)
        m_player.SendMidi(message);
}

void PluginServer::OnParameterChange(int index, float value, bool isHeld)
{
    if (m_isServing)
        m_presets.ReportChange({index, value, isHeld});
}

void PluginServer::OnLatencyChange(int samples)
{
    m_ownLatency = std::max(samples, 0);
    if (m_isServing)
        ShowLatency();
}

void PluginServer::OnHostedLatencyChange()
{
    if (m_isServing)
        ShowLatency();
}

void PluginServer::ShowLatency()
{
    int hosted = 0;
    m_synth.Root().ForEachModule([&](CInstCustom& module) {
        for (const auto& inst : module.Insts())
            if (const auto* plugin = dynamic_cast<const CInstVst2*>(inst.get()))
                hosted = std::max(hosted, plugin->GetLatency());
    });
    m_shared.latency = m_ownLatency + hosted;
}

void PluginServer::OnProgramsChanged()
{
    if (m_isServing)
        m_presets.ReportAll();
}
