#pragma once

#include "components/io/presets/program_parameter.h"
#include "platform/bytes.h"

/// "Preset Manager": says how many programs there are, what they are called and which is current. Their values are
/// with the parameters below its Preset output, and it is through the manager that a host reaches those.
class CInstPresetManager : public CInst {
public:
    static constexpr size_t kLongestName = 24;

    /// The one that serves the module's host: its own, or the first within it. Null when there is none.
    static CInstPresetManager* Of(const CInstCustom& module);

    explicit CInstPresetManager(const Placement& placement);

    // Programs. One that there isn't is ignored.

    int GetProgramCount() const { return m_programCount; }
    int GetCurrentProgram() const { return m_program; }
    void SetCurrentProgram(int program);
    /// One without a name goes by its number.
    std::string GetProgramName(int program) const;
    void SetProgramName(int program, std::string name);

    // The parameters that can be automated, as they were last collected. An array has an index for each entry.

    void CollectParameters() override;
    int GetParameterCount() const { return m_automation.size(); }
    /// Null for an index that there isn't. Ask it with the same index.
    CInstPresetBase* GetParameter(int index) const;
    /// What a collection would find now.
    int CountAutomatableParameters();

    // All that a host keeps of a plug-in: see preset_chunk.cpp.

    Bytes SaveChunk();
    /// False for a damaged one, which changes nothing.
    bool LoadChunk(ByteSpan chunk);
    /// Only what was heard when the chunk was saved, and into the current program.
    bool LoadProgram(ByteSpan chunk);

private:
    enum { kCount, kProgram, kName, kLock, kSave, kNames };
    enum { kPresets, kProgramOut, kNameOut, kNamesOut, kBeforeChange, kAfterChange };

    void Register() override;
    void Unregister() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;
    void OnOutputLinksChanged(int out) override;

    int R2L_GetInt(int id, int out) override { return out <= kProgramOut ? m_program : 0; }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void R2L_PresetChange(int id, CInst& parameter, int out) override;
    bool ActsOn(int in) const override { return true; }
    bool RecordHolds(int in) const override { return in != kProgram; }
    void L2R_Trigger(int id, int in) override;

    bool IsProgram(int program) const { return program >= 0 && program < m_programCount; }
    /// As it was given, which may be empty.
    std::string GetGivenName(int program) const { return program < std::ssize(m_names) ? m_names[program] : ""; }
    void Rename(int program, std::string name);
    void RenameAll(const StringArray& names);

    /// For a file whose Prog input names no program: the one whose values the parameters have.
    int FindHeardProgram(int otherwise) const;
    void SetProgramCount(int count);
    void SetLock(int id);
    void SaveCurrentProgram(int id);
    void Send(int out);
    void NotifyHostProgramsChanged() const;

    StringArray m_names; ///< may be fewer or more than the programs
    int m_programCount = 1;
    int m_program = 0;
    bool m_locked = false;
    std::vector<WeakRef<ProgramParameter>> m_automation;
    OncePerId m_trigger, m_saveTrigger;
};
