#include "editor/undo/background.h"

#include "model/synth.h"
#include "model/wiring/change_watch.h"

namespace {

/// Whether reading the component at each tick would take too long.
bool IsSlow(const InstState& state)
{
    constexpr size_t kMostBytes = 256 << 10;
    size_t bytes = state.content.record.size();
    for (const Attachment& attachment : state.content.context.attachments)
        bytes += attachment.bytes.size();
    return bytes > kMostBytes;
}

} // namespace

BackgroundFollower::BackgroundFollower(Snapshot& snapshot, CInstCustom& module, Reach reach) : m_snapshot(snapshot)
{
    BringUpToDate(snapshot, module, reach);
}

BackgroundFollower::~BackgroundFollower()
{
    changeWatch = nullptr;
}

void BackgroundFollower::OnBackgroundStarts()
{
    changeWatch = [this](CInst& inst) { BeforeChange(inst); };
}

void BackgroundFollower::BeforeChange(CInst& inst)
{
    const CSynth& synth = inst.GetSynth();
    if (synth.IsPlayer() && synth.IsAutomating()) // there a MIDI controller is as good as a hand
        return;
    const auto known = m_snapshot.find(&inst);
    if (known == m_snapshot.end() || m_changing.contains(&inst) || IsSlow(known->second))
        return;
    InstState now;
    now.Read(inst, &known->second);
    if (!known->second.ForEachDifference(now, [](auto) {}))
        m_changing.insert(&inst);
}

void BackgroundFollower::OnBackgroundEnds()
{
    changeWatch = nullptr;
    for (const CInst* changed : std::exchange(m_changing, {}))
        if (const auto known = m_snapshot.find(changed); known != m_snapshot.end() && known->second.inst)
            known->second.Read(*known->second.inst.Get(), nullptr);
}
