#pragma once

#include "app/plugin/audio_server.h"
#include "app/plugin/shared_presets.h"
#include "editor/player_wnd.h"
#include "model/file/module_file.h"
#include "model/host.h"
#include "platform/threads/descriptor_watch.h"

struct PluginIdentity;

/// The program as one instance of an exported plug-in: the far end of plugin/channel.h, and the schematic's host.
class PluginServer final : Host {
public:
    /// Plays the module of the plug-in's file for the stub that has started this process, until that has gone.
    /// Throws std::runtime_error when it can't begin.
    static void Serve(const std::string& file);

private:
    PluginServer(channel::Shared& shared, ByteSpan moduleFile, const PluginIdentity& identity);

    void Introduce(const PluginIdentity& identity);
    void OnBell();
    void OnRequest();
    channel::Message Fulfil(const channel::Message& request);
    void OpenEditor(uintptr_t parent);
    void CloseEditor();
    void ShowLatency();

    Type GetType() const override { return Type::Vst; }
    void OnResume() override { OnProgramsChanged(); }
    void SendMidi(const MidiMessage& message) override;
    void OnParameterChange(int index, float value, bool isHeld) override;
    void OnProgramsChanged() override;
    void OnLatencyChange(int samples) override;
    void OnHostedLatencyChange() override;

    channel::Shared& m_shared;
    bool m_isServing = false; ///< not while the schematic is loading or closing
    int m_ownLatency = 0;     ///< what the schematic says of itself
    const HostScope m_scope{*this};

    // These end in the opposite order.
    LoadedModule m_module;
    CSynth& m_synth;
    SharedPresets m_presets;
    HostPlayer m_player;
    std::optional<CSchematicWnd> m_editor;
    AudioServer m_audio;
    DescriptorWatch m_bell{channel::kBell, [this] { OnBell(); }};
    DescriptorWatch m_socket{channel::kSocket, [this] { OnRequest(); }};
};
