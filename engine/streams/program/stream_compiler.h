#pragma once

#include "engine/streams/program/stream_program.h"
#include "engine/streams/sound_output.h"

#include <optional>
#include <set>

class CInstInput;
class CInstPolySource;
class CSynth;
class StreamEngine;

/// Turns the streams of a schematic into a program, while the last one still plays: nothing here takes a lock or
/// touches what the audio thread runs. Each step is one pass upstream from the sinks, so the time is linear.
class StreamCompiler {
public:
    explicit StreamCompiler(StreamEngine& engine);

    /// Ready to run; null, with a message, when the schematic is beyond the limits.
    std::unique_ptr<StreamProgram> Compile();

    /// Gives all components their offsets once more. False when that is no longer the program's layout.
    bool RestoreLayout(const StreamProgram& program);
    /// After RestoreLayout: code for the routing as it is now. Nothing, with a message, when it is beyond the limits.
    std::optional<ProgramCode> ReLink(const StreamProgram& program);

private:
    /// A Poly to Mono and the code that is being made for it.
    struct Consumer {
        CInstPolyToMono* component;
        std::shared_ptr<StreamCode> code;
    };

    DataLayout LayOut();
    std::vector<CInstPolyToMono*> TakeConsumers(CInstPolySource& source, std::set<const CInst*>& taken);
    void MakeBanks(StreamProgram& program);
    std::optional<ProgramCode> WriteCode(const StreamProgram& program, CompileOccasion occasion);
    std::unique_ptr<StreamCode> WriteMonoCode(int id, CompileOccasion occasion);
    CPolySection WriteSection(std::vector<Consumer>& consumers, CompileOccasion occasion);
    void InitialiseMonoData(CSoundProcess& process);
    std::vector<CInstInput*> Channels() const;

    StreamEngine& m_engine;
    CSynth& m_synth;
    int m_allocationId = -1;
};
