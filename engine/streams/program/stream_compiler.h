#pragma once

#include "engine/streams/poly/poly_to_mono.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/sound_output.h"

#include <map>
#include <optional>
#include <set>

class CInstInput;
class CInstPolySource;
class CSynth;
class StreamEngine;

/// Turns the streams of a schematic into a program, while the last one still plays: nothing here takes a lock or
/// touches what the audio thread runs. Each step is one pass upstream from the sinks, so the time is linear.
///
/// A component has the offsets of the latest allocation pass that came by, whichever layout that was for, and writes
/// its code with them. This is why the order of calls matters:
///  - the constructor surveys each section by itself first, and lays out the program last;
///  - a Poly to Mono that the last pass didn't reach has no place in the program (IsPlacedBy);
///  - a lone section (CComp) lays out components that may be playing, so it runs only between two compiles
///    (StreamEngine::BetweenCompiles), and has them laid out for the program again when it is done (RestoreLayout).
class StreamCompiler {
public:
    /// Gives all components their offsets.
    explicit StreamCompiler(StreamEngine& engine);

    /// Whether the program's data is laid out as a new one's would be, so that new code can go on with it.
    bool KeepsDataOf(const StreamProgram& program) const;
    /// Nothing, with a message, when it is beyond the limits.
    std::optional<ProgramCode> WriteCode(const StreamProgram& program, CompileOccasion occasion);

    /// Ready to run, and to take over from the one before, if there is one. Null, with a message, when the schematic is
    /// beyond the limits.
    std::unique_ptr<StreamProgram> Compile(const StreamProgram* before);

private:
    using Loops = std::vector<std::shared_ptr<VoiceLoop>>;

    struct Section : CInstPolyToMono::Survey {
        int end = 0; ///< of its slots and those of the sections before it
    };

    void LayOut();
    void LayOutMono(int id, DataLayout& layout) const;
    void FindSourcesAside();
    void PlanSections();
    void MarkInitialised(PolyPlan& plan) const;
    std::unique_ptr<StreamCode> WriteMonoCode(int id, CompileOccasion occasion);
    CPolySection WriteSection(const PolyPlan& plan, Loops& loops);
    std::vector<CInstInput*> Channels() const;

    StreamEngine& m_engine;
    CSynth& m_synth;
    int m_allocationId;
    DataLayout m_layout;
    std::vector<DataLayout::Slot> m_monoSlots;
    std::vector<CInst*> m_monoStarters;
    std::map<const CInst*, Section> m_sections; ///< by the Poly to Mono that ends them
    std::vector<PolyPlan> m_plans;
};
