#pragma once

#include "model/once_per_id.h"

#include <string>

class CInst;
class StreamCode;
class StreamEngine;

enum class CompileOccasion { Compile, ReLink };

/// The stream side of a component whose inputs are the channels of a device or a host, and whose output, if it has one,
/// lists the code. It is a member of that component. While it is one of the engine's sinks, every compile starts from
/// those inputs.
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

    /// Rises with each new program, and not where only the code is new. Changes under the engine lock.
    int GetCompileCount() const { return m_compileCount; }

    // For the engine.
    void CountCompile() { ++m_compileCount; }
    void AnnounceListing() const;

private:
    CInst& m_owner;
    StreamEngine& m_engine;
    OncePerId m_relinkAll;
    int m_compileCount = 0;
};

/// By the limits and in the words of the sink that the code is for, which may be null.
void WarnIfTooLong(const SoundOutput* sink, const StreamCode& code, CompileOccasion occasion);
