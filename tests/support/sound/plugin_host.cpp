#include "support/sound/plugin_host.h"

#include "app/export/export.h"
#include "components/factory.h"
#include "model/module/module.h"
#include "platform/files/files.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

void Export(CInstCustom& module, const ModuleHeader& header, const std::string& path)
{
    PluginOptions options = ProposePluginOptions(module, header.title);
    options.identity.isInstrument = module.HasInstrumentPins(); // most tests make do with one output
    ExportVst(module, header, options, path);
}

} // namespace

ExportedPlugin::ExportedPlugin(CInstCustom& module)
{
    Export(module, {.title = "Test"}, Path());
}

ExportedPlugin::ExportedPlugin(const std::string& example)
{
    const auto [header, synth] =
        OpenModuleFile(GetPluginFolder() + "/../examples/" + example + ".vlm", GetComponentFactory());
    Export(synth->Root(), header, Path());
}

PluginHost::PluginHost(const ExportedPlugin& file)
{
    if (plugin.Load(file.Path()) != CVSTPlugin::Result::Loaded)
        throw std::runtime_error("The plug-in doesn't load.");
}

PluginHost::Sound PluginHost::Play(int frames, int blockSize, std::vector<Event> midi, std::vector<float> input)
{
    constexpr int kMostEvents = 64;
    input.resize(frames);
    Sound sound(plugin.OutputCount(), std::vector<float>(frames));
    for (m_blockStart = 0; m_blockStart < frames; m_blockStart += blockSize) {
        const int count = std::min(blockSize, frames - m_blockStart);
        std::array<VstMidiEvent, kMostEvents> events;
        VstEventList<kMostEvents> list{};
        for (const auto& [frame, bytes] : midi) {
            if (frame < m_blockStart || frame >= m_blockStart + count)
                continue;
            VstMidiEvent& event = events.at(list.count) = {.bytes = {bytes[0], bytes[1], bytes[2]}};
            event.head.frame = frame - m_blockStart;
            list.events[list.count++] = &event.head;
        }
        plugin.Dispatch(vst::Command::ProcessEvents, 0, 0, &list);

        std::vector<float*> inputs(plugin.InputCount(), &input[m_blockStart]), outputs;
        for (std::vector<float>& channel : sound)
            outputs.push_back(&channel[m_blockStart]);
        plugin.Process(inputs.data(), outputs.data(), count);

        VstTimeInfo& time = plugin.TimeInfo();
        time.quarterNotes += count * time.tempo / (60 * kRate);
    }
    return sound;
}

void PluginHost::SendMidiFromPlugin(const VstMidiEvent& event) noexcept
{
    sentMidi.push_back({m_blockStart + event.head.frame, {event.bytes[0], event.bytes[1], event.bytes[2]}});
}

std::vector<int> ChildProcesses()
{
    std::vector<int> children;
    for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
        int process = 0, parent = 0;
        std::string name, state;
        if (std::ifstream(entry.path() / "stat") >> process >> name >> state >> parent && parent == getpid())
            children.push_back(process);
    }
    return children;
}
