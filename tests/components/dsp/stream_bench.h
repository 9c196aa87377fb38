#pragma once

#include "component_runner.h"
#include "components/dsp/memory/mem_owner.h"
#include "support/probe.h"
#include "support/sound/stream_rig.h"

#include <gmock/gmock.h>

using Samples = std::vector<float>;

/// The owner of a mem that a test fills.
class TestMem : public WithConnectors<MemOwner> {
public:
    explicit TestMem(const Placement& placement) : WithConnectors(placement, {}, {ConnectorType::Mem}) {}

    void Hold(ByteSpan bytes, int channels) { Replace(CMem::TryToCopy(bytes, channels), NewTriggerId()); }
    void Hold(const Samples& floats, int channels = CMem::kMono)
    {
        Hold({reinterpret_cast<const uint8_t*>(floats.data()), floats.size() * sizeof(float)}, channels);
    }
};

/// Real components in the real engine, between a test's sources and its ears.
class StreamBench : public ComponentRunner {
protected:
    /// Links whatever the types.
    Ingredient Wire(const LinkEnd& from, const LinkEnd& to)
    {
        root->Connect(from.Output(), to.Input());
        return to.owner;
    }

    /// Answers the source, for Set.
    Ingredient Give(const LinkEnd& input, double number)
    {
        const ConnectorType type = input.Input().GetType();
        const bool isWhole = type == ConnectorType::Int || type == ConnectorType::Boolean;
        const Ingredient source(Probe::AddTo(*root, {}, {isWhole ? type : ConnectorType::Float}));
        Set(source, number);
        Wire(source, input);
        return source;
    }
    Ingredient Give(const LinkEnd& input, const std::string& text)
    {
        const Ingredient source = root.Add(Kind::String).Holding(text);
        Wire(source, input);
        return source;
    }
    static void Set(Ingredient source, double number)
    {
        source.As<Probe>().number = number;
        source.As<Probe>().integer = number;
        source->Out(0).SendTrigger(source->NewTriggerId());
    }
    static void Trigger(const LinkEnd& input)
    {
        input.owner->L2R_Trigger(input.owner->NewTriggerId(), input.Input().GetIndex());
    }

    /// 0, 1, 2... from each compile.
    Ingredient Count()
    {
        return AddText(root, 0, "float one=1; movaps xmm0,n; movaps out0,xmm0; addps xmm0,one; movaps n,xmm0;");
    }
    Ingredient AddMem(const Samples& floats, int channels = CMem::kMono)
    {
        const Ingredient mem = AddOwn<TestMem>(root);
        mem.As<TestMem>().Hold(floats, channels);
        return mem;
    }

    static int IntOf(Ingredient inst, int out) { return inst->R2L_GetInt(inst->NewTriggerId(), out); }
    static CMem* MemOf(Ingredient inst) { return inst->R2L_GetMem(inst->NewTriggerId(), 0); }
    static const MemArray* WavesOf(Ingredient inst) { return inst->R2L_GetMemArray(inst->NewTriggerId(), 0); }
    static Samples FloatsOf(const CMem* mem)
    {
        return mem ? Samples(mem->Floats().begin(), mem->Floats().end()) : Samples();
    }

    /// Sends it to the left channel, and compiles.
    void Hear(const LinkEnd& signal)
    {
        Wire(signal, output[0]);
        root.Finish();
    }
    Samples Play(int frames) { return output.As<TestOutput>().Play(frames); }

    Ingredient output = AddOwn<TestOutput>(root);
};
