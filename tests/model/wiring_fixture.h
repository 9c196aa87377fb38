#pragma once

#include "components/factory.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "support/probe.h"

#include <gtest/gtest.h>

/// An empty schematic, to be wired by hand.
class WiringFixture : public testing::Test {
protected:
    using enum ConnectorType;

    Probe& Add(Probe::Types inputs, Probe::Types outputs) { return Probe::AddTo(root, inputs, outputs); }
    Probe& Source(ConnectorType type) { return Add({}, {type}); }
    Probe& Sink(ConnectorType type) { return Add({type}, {}); }

    static CLink& Link(CInst& from, CInst& to, int in = 0)
    {
        return *from.GetParent()->Connect(from.Out(0), to.In(in));
    }

    int NewId() { return synth.NewTriggerId(); }

    CSynth synth{GetComponentFactory()};
    CInstCustom& root = synth.Root();
};
