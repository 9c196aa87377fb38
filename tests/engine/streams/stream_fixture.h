#pragma once

#include "components/dsp/envelopes/envelope_base.h"
#include "model/messages/midi_message.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/stream_rig.h"

#include <gmock/gmock.h>

using Samples = std::vector<float>;

inline constexpr const char* kCounter = "float one=1; movaps xmm0,out0; addps xmm0,one; movaps out0,xmm0;"; ///< 1, 2, 3
inline constexpr const char* kCopy = "movaps xmm0,in0; movaps out0,xmm0;";
inline constexpr const char* kAdd = "movaps xmm0,in0; addps xmm0,in1; movaps out0,xmm0;";
inline constexpr const char* kMultiply = "movaps xmm0,in0; mulps xmm0,in1; movaps out0,xmm0;";

/// Answers its stage. Released, it ends after four samples.
class TestEnvelope : public WithConnectors<CInstPolyADSRBase> {
public:
    explicit TestEnvelope(const Placement& placement) : WithConnectors(placement, {}, {ConnectorType::Stream})
    {
        Recompile("float stage=1; float fastRelease=0; float released=3.5; float step=0.125;"
                  "movaps xmm0,stage; movaps out0,xmm0; movaps xmm1,xmm0; cmpps xmm1,released,5; andps xmm1,step;"
                  "addps xmm0,xmm1; movaps stage,xmm0;");
    }
    void PolyEnvRelease(int, CSoundProcess& process, int lane) override
    {
        BindToVoice(process, lane, Hold::UntilEndedAndKeyUp);
    }
    void ResetLane(CSoundProcess&, int) override {}
};

/// Has only the code of one of its two inputs compiled.
class TestSelector : public WithConnectors<CInstDynBase2> {
public:
    explicit TestSelector(const Placement& placement)
        : WithConnectors(placement, Types(2, ConnectorType::Stream), {ConnectorType::Stream})
    {
    }
    void Select(int in);

    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    void R2L_GetEnvelopes(int id, CPolySection& section, int out) override;

private:
    int m_selected = 0;
};

/// Stands in for a voice allocator.
class TestAllocator : public WithConnectors<CInst> {
public:
    explicit TestAllocator(const Placement& placement) : WithConnectors(placement, {}, {ConnectorType::Voices}) {}

    /// A voice's tag is its note, unless it is given another.
    void New(int note, int velocity = 127, int layer = 0)
    {
        Out(0).VoiceNew(Id(), {note, note, velocity, layer, this});
    }
    void Attack(int tag, int note) { Out(0).VoiceAttack(Id(), {tag, note, 127}); }
    void Update(int tag, int note, int velocity) { Out(0).VoiceUpdate(Id(), {tag, note, velocity}); }
    void Release(int tag) { Out(0).VoiceRelease(Id(), {.tag = tag, .source = this}); }

    void InitVoiceRecord(int tag) override { ended.push_back(tag); }
    std::vector<int> ended;

private:
    int Id() const { return NewTriggerId(); }
};

/// A Float output that a test can move.
class Knob : public Ingredient {
public:
    Knob(const Recipe& module, float value) : Ingredient(Probe::AddTo(*module, {}, {ConnectorType::Float}))
    {
        Turn(value);
    }
    void Turn(float value) const
    {
        As<Probe>().number = value;
        (*this)->Out(0).SendTrigger((*this)->NewTriggerId());
    }
};

class StreamTest : public SchematicTest {
protected:
    Ingredient Text(int inputs, std::string_view text) { return AddText(root, inputs, text); }
    Samples Play(int frames) { return out.As<TestOutput>().Play(frames); }
    TestOutput::Stereo PlayStereo(int frames) { return out.As<TestOutput>().PlayStereo(frames); }
    std::string TextOf(Ingredient inst, int output = 0) { return inst->R2L_GetString(0, nullptr, output); }

    StreamEngine& engine = StreamsOf(synth);
    Ingredient out = AddOwn<TestOutput>(root);
};

/// Like `>>`, for the bits of a mask or a frame's address, which the editor wouldn't let into a Stream.
inline Ingredient Force(const LinkEnd& from, const LinkEnd& to)
{
    to.owner->GetParent()->Connect(from.Output(), to.Input());
    return to.owner;
}
