#pragma once

#include "model/synth.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class IoTest : public SchematicTest {
protected:
    IoTest() { synth.SetFilePath(folder / "schematic.vlm"); }

    /// A box that is linked to an input.
    Ingredient Feed(const LinkEnd& input, Kind box, const std::string& value)
    {
        const auto added = Recipe(*input.owner->GetParent()).Add(box).Holding(value);
        added >> input;
        return added;
    }

    void Fire(const LinkEnd& input) { input.owner->L2R_Trigger(synth.NewTriggerId(), input.Input().GetIndex()); }
    std::string TextOf(const LinkEnd& output) { return output.Output().GetString(synth.NewTriggerId()); }

    /// From now on each trigger of the output is noted: by a word, or else by the output's value.
    void Watch(const LinkEnd& output, std::string word = {})
    {
        Probe& probe = Probe::AddTo(*output.owner->GetParent(), {ConnectorType::Trigger}, {});
        output.owner->GetParent()->Connect(output.Output(), probe.In(0));
        probe.onTrigger = [=, this](int) { m_notes.push_back(word.empty() ? TextOf(output) : word); };
    }
    void Note(std::string note) { m_notes.push_back(std::move(note)); }
    StringArray TakeNotes() { return std::exchange(m_notes, {}); }

    ~IoTest() override { synth.Root().SetLive(false); } // while the probes are still there

    ScratchFolder folder;

private:
    StringArray m_notes;
};
