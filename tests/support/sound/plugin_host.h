#pragma once

#include "components/io/plugins/vst_plugin.h"
#include "support/fixtures.h"

class CInstCustom;

/// A module as a plug-in's file, for as long as this lives.
class ExportedPlugin {
public:
    explicit ExportedPlugin(CInstCustom& module);
    /// One of the build's examples, by its name.
    explicit ExportedPlugin(const std::string& example);

    std::string Path() const { return m_folder / "plugin.so"; }

private:
    ScratchFolder m_folder;
};

/// A small studio with one plug-in, on the host's code that other makers' plug-ins have proved.
class PluginHost : CVSTPlugin::Owner {
public:
    static constexpr int kRate = 48'000;
    using Sound = std::vector<std::vector<float>>;
    struct Event {
        int frame;
        std::array<uint8_t, 3> bytes;
        bool operator==(const Event&) const = default;
    };

    /// Throws when it can't be loaded.
    explicit PluginHost(const ExportedPlugin& file);

    /// All inputs hear the same. The events' frames count from now, as do those in `sentMidi` afterwards.
    Sound Play(int frames, int blockSize, std::vector<Event> midi = {}, std::vector<float> input = {});

    float Get(int parameter) const { return plugin.Effect().getParameter(&plugin.Effect(), parameter); }
    void Set(int parameter, float value) const { plugin.Effect().setParameter(&plugin.Effect(), parameter, value); }

    std::vector<Event> sentMidi;
    std::vector<std::pair<int, float>> automation;
    CVSTPlugin plugin{*this, kRate};

private:
    void SendMidiFromPlugin(const VstMidiEvent& event) noexcept override;
    void OnPluginAutomation(int parameter, float value) noexcept override { automation.emplace_back(parameter, value); }

    int m_blockStart = 0;
};

/// The processes that this one has started and not yet waited for.
std::vector<int> ChildProcesses();
