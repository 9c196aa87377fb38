#pragma once

#include "engine/offline/offline_hardware.h"
#include "platform/files/files.h"
#include "support/edits.h"
#include "support/fixtures.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

/// A schematic that is edited while it plays.
class Editing : public testing::Test {
protected:
    void SetUp() override
    {
        GetAppSettings().fileCompression = false;
        Start(std::make_unique<CSynth>(GetComponentFactory()));
    }

    void TearDown() override { GetAppSettings().fileCompression = true; }

    void Start(std::unique_ptr<CSynth> schematic)
    {
        edit.reset();
        synth = std::move(schematic);
        edit.emplace(*synth);
    }

    void OpenSynth()
    {
        Start(OpenModuleFile(GetPluginFolder() + "/../examples/synth.vlm", GetComponentFactory()).synth);
    }

    CInstCustom& Root() const { return synth->Root(); }
    Bytes File() const { return SaveModuleFile(Root(), {}); }
    CInst& Place(Kind kind, Point at = {10, 10}) { return edit->Place(Root(), kind, at); }

    void TypeInto(CInst& inst, const std::string& text) { ::TypeInto(*edit, inst, text); }

    /// As by a click on a button.
    void Press(CInst& button)
    {
        const auto work = edit->StartHandWork();
        button.Out(0).SendTrigger(button.NewTriggerId());
    }

    CInst& Number(const std::string& text, Point at = {2, 2})
    {
        CInst& box = Place(Kind::Float, at);
        TypeInto(box, text);
        return box;
    }

    /// The peak of the next few buffers.
    float Loudness()
    {
        float peak = 0;
        for (int buffer = 0; buffer < 16; ++buffer) {
            const Bytes data = hardware.PlayBuffer().data;
            for (const float sample :
                 std::span(reinterpret_cast<const float*>(data.data()), data.size() / sizeof(float)))
                peak = std::max(peak, std::abs(sample));
        }
        return peak;
    }

    OfflineHardware hardware{{}};
    HardwareScope scope{hardware};
    std::unique_ptr<CSynth> synth;
    std::optional<CSchematicModifier> edit;
};
