#pragma once

#include "model/once_per_id.h"

#include <string>

class CInst;
class StreamCode;
class StreamEngine;

enum class CompileOccasion { Compile, ReLink };

/// The stream side of a component whose inputs are the channels of a device, and whose output 0 lists the code. It is a
/// member of that component. While it is the engine's running output, every compile starts from those inputs.
class SoundOutput {
public:
    explicit SoundOutput(CInst& owner);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

    CInst& GetOwner() const { return m_owner; }
    bool IsRunning() const;

    // For the owner's operations of these names.
    void ReLink(int id);
    void ReLinkAll(int id);
    /// For its R2L_GetString.
    std::string Dump() const;

    /// Rises with each full compile, which is when the sound starts from the beginning. Changes under the engine lock.
    int GetCompileCount() const { return m_compileCount; }

    // For the engine.
    void CountCompile() { ++m_compileCount; }
    void WarnIfTooLong(const StreamCode& code, CompileOccasion occasion) const;
    void AnnounceListing() const;

private:
    CInst& m_owner;
    StreamEngine& m_engine;
    OncePerId m_relinkAll;
    int m_compileCount = 0;
};
