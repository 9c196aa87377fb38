#pragma once

#include "components/dsp/conversions/probes.h"
#include "components/io/plugins/vst_plugin.h"
#include "components/io/plugins/vst_questions.h"
#include "model/messages/held_keys.h"
#include "platform/threads/lock.h"
#include "platform/threads/ring.h"
#include "platform/threads/ui_thread.h"

class CDlgVstGui;
class VstStreams;

/// VST plugin: hosts one. It is empty until the user has chosen a library, and then has that one's connectors: MIDI
/// first, if any, and then the channels. A schematic whose library is missing keeps its links and its state.
///
/// It is a sink of its own, as a probe is, so that it also runs when only its MIDI is used.
class CInstVst2 final : public CInstStreamProbe, CVSTPlugin::Owner {
public:
    explicit CInstVst2(const Placement& placement);
    ~CInstVst2() override;

    /// By its file name, from the plug-ins folder. It is heard after the next compile.
    bool LoadPlugin(const std::string& name);
    /// Null without one.
    CVSTPlugin* GetPlugin() const { return m_plugin.get(); }
    /// By how many samples its sound is late, as compiled last.
    int GetLatency() const;

    void Register() override;
    void Unregister() override;
    void OnSampleRateChange() override;
    void OnInputLinksChanged(int in) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void L2R_Midi(int id, const MidiMessage& message, int in) override;
    void L2R_MidiAllNotesOff(int id, int in) override { ReleaseKeys(); }
    void L2R_ReLinkAll(int id, int in) override;
    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;

    /// Counts the plug-in's wishes to be displayed anew.
    int R2L_GetInt(int id, int out) override { return m_displayUpdates; }
    const VstParameterInfo* R2L_GetVstInfo(int id, int parameter, int out) override;
    bool R2L_GetVstCanDo(int id, const std::string& ability, int out) override;

    // vst_component_body.cpp
    Rect GetRect(float zoom) const override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;

private:
    /// Something that the plug-in has said, on its way to the user-interface thread.
    struct Notice {
        enum { kMidi, kAutomation, kDisplay, kLatency } kind;
        std::array<uint8_t, 3> midi;
        int parameter;
        float value;
    };
    static constexpr float kBodyWidth = 10;

    void AddConnectors(ConnectorType type, int inputs, int outputs);
    void ReleaseKeys();
    void AllocateExtra(DataLayout& layout) override;

    void SendMidiFromPlugin(const VstMidiEvent& event) noexcept override;
    void OnPluginAutomation(int parameter, float value) noexcept override;
    void OnPluginDisplayUpdate() noexcept override { Post({Notice::kDisplay}); }
    void OnPluginLatencyChange() noexcept override { Post({Notice::kLatency}); }
    void Post(const Notice& notice) noexcept;
    void Deliver(const Notice& notice);

    // vst_component_body.cpp
    void ChoosePlugin();
    void ReportMissing() const;
    void OpenToUser();
    void ShowEditor(bool forSnapshotOnly);
    float GetBodyHeight() const;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;

    std::string m_fileName;
    Bytes m_unreadState; ///< of a plug-in that is missing
    VstParameterInfo m_parameterInfo{1.1f, "Test", "Hz", "2.20"};
    int m_displayUpdates = 0;
    int m_latencyTold = 0;
    HeldKeys m_heldKeys;

    Ring<Notice, 1024> m_notices;
    RecursiveLock m_posting; ///< among the plug-in's threads, for one push
    Doorbell m_bell{[this] { m_notices.Drain([this](const Notice& notice) { Deliver(notice); }); }};

    size_t m_tasksBefore = 0; ///< in the allocation that is under way, those that were there before its sources'

    // These end in the opposite order.
    std::unique_ptr<CVSTPlugin> m_plugin;
    std::unique_ptr<VstStreams> m_streams;
    std::unique_ptr<CDlgVstGui> m_editor;
};
