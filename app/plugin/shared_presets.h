#pragma once

#include "platform/threads/ui_thread.h"
#include "platform/weak_ref.h"
#include "plugin/channel.h"

#include <set>
#include <unordered_map>

class CInstPresetManager;
class CSynth;

/// Keeps the programs and parameters in the shared memory as the preset manager has them, and the other way round.
/// A schematic without a manager has one program and no parameters.
class SharedPresets {
public:
    /// Their numbers are fixed from now on: hosts expect that.
    SharedPresets(channel::Shared& shared, CSynth& synth);

    // From the host
    void ApplyChanges();
    void NameProgram(std::string name);
    Bytes SaveChunk() const;
    bool Load(ByteSpan chunk, bool (CInstPresetManager::*load)(ByteSpan));

    // From the schematic
    void ReportChange(const channel::Change& change);
    void ReportAll();

    /// Writes what is out of date. This happens by itself when the event loop turns.
    void Publish();

private:
    void PublishParameter(int index);

    channel::Shared& m_shared;
    WeakRef<CInstPresetManager> m_manager;
    std::set<int> m_staleParameters;
    std::unordered_map<int, uint32_t> m_changesApplied; ///< the latest number, for each parameter
    bool m_allIsStale = true;
    Doorbell m_bell{[this] { Publish(); }};
};
