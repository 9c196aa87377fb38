#pragma once

#include "platform/bytes.h"
#include "platform/system/library.h"
#include "plugin/vst.h"

#include <atomic>
#include <optional>
#include <string>

/// One VST 2 plug-in: its library, its effect, and the host's answers to it.
class CVSTPlugin {
public:
    /// The most frames that the plug-in is told to expect, and is given, at a time.
    static constexpr int kBlockSize = 256;

    enum class Result { Loaded = 0, NoLibrary = -1, NoEntry = -2, NoEffect = -3 };

    /// The plug-in calls these on any thread that it likes.
    class Owner {
    public:
        virtual void SendMidiFromPlugin(const VstMidiEvent& event) noexcept {}
        virtual void OnPluginAutomation(int parameter, float value) noexcept {}
        virtual void OnPluginDisplayUpdate() noexcept {}
        virtual void OnPluginLatencyChange() noexcept {}

    protected:
        ~Owner() = default;
    };

    CVSTPlugin(Owner& owner, float sampleRate);
    ~CVSTPlugin();

    /// All else is for a plug-in that is loaded.
    Result Load(const std::string& path);

    AEffect& Effect() const { return *m_effect; }
    bool Has(AEffect::Flag flag) const { return m_effect->flags & flag; }
    int InputCount() const { return m_inputCount; }
    int OutputCount() const { return m_outputCount; }
    VstTimeInfo& TimeInfo() { return m_timeInfo; }

    intptr_t Dispatch(vst::Command command, int index = 0, intptr_t value = 0, void* data = nullptr,
                      float number = 0) const;
    /// For a command that is answered by a text.
    std::string AskForText(vst::Command command, int index = 0) const;
    bool CanDo(const std::string& ability) const;
    bool CanReceiveMidi() const { return CanDo("receiveVstMidiEvent"); }
    bool CanSendMidi() const { return CanDo("sendVstMidiEvent"); }

    /// Its chunk; of one that has none, its parameters.
    Bytes GetState() const;
    void SetState(Bytes state) const;

    /// Not during Process.
    void SetSampleRate(float rate);
    void Process(float** inputs, float** outputs, int frames) noexcept;

private:
    static intptr_t HostCallback(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                                 float number);
    intptr_t Answer(vst::Query query, int index, void* data, float number);

    Owner& m_owner;
    std::optional<Library> m_library;
    AEffect* m_effect = nullptr;
    int m_inputCount = 0, m_outputCount = 0; ///< as they were at the start: the buffers don't follow
    VstTimeInfo m_timeInfo;
};
