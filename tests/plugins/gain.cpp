// A native plug-in as an outsider would write it: it knows one header, and nothing else of this project.

#include "native.h"

namespace {

/// Multiplies a voice's frames by the number of frames that the voice has had, until a trigger mutes it.
class Gain final : public PluginObject {
public:
    explicit Gain(PluginHostRecord& host) : m_host(host) {}

    int32_t GetInputCount() override { return 2; }
    int32_t GetOutputCount() override { return 1; }
    const char* GetInputName(int32_t index) override { return index == 0 ? "In" : "Mute"; }
    const char* GetOutputName(int32_t) override { return "Out"; }
    int32_t GetInputType(int32_t index) override { return index == 0 ? kFrame : kTrigger; }
    int32_t GetOutputType(int32_t) override { return kFrame; }

    void Trigger(int32_t, int32_t input) override { m_muted |= input == 1; }
    void AllocateOffsets(int32_t* nextOffset) override
    {
        m_gainOffset = *nextOffset;
        *nextOffset += 16;
    }
    void InitSound(uint8_t* block, int32_t lane) override { GainOf(block, lane) = 1; }
    void ProcessFrame(uint8_t* block, int32_t samples, int32_t lane) override
    {
        const float* in = FrameAt(block, m_host.GetInputOffset(m_host.component, 0), lane);
        float* out = FrameAt(block, m_host.GetOutputOffset(m_host.component, 0), lane);
        const float gain = GainOf(block, lane)++;
        for (int sample = 0; sample < samples; ++sample)
            out[sample] = in && !m_muted ? gain * in[sample] : 0;
    }

private:
    float& GainOf(uint8_t* block, int lane) const { return reinterpret_cast<float*>(block + m_gainOffset)[lane]; }

    PluginHostRecord& m_host;
    int32_t m_gainOffset = 0;
    bool m_muted = false;
};

} // namespace

PluginObject* VelomanderPluginMain(PluginHostRecord* host)
{
    static Gain* latest; // for the leak checker
    return latest = new Gain(*host);
}
