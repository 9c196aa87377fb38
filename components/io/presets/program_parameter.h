#pragma once

#include "model/presets/preset_base.h"

#include <functional>
#include <variant>

using PresetValue = std::variant<float, std::string, FloatArray>;

/// What the three kinds of parameter share: a current value, and a stored one for each program.
///
/// The first input is the Preset link, the first output the value, and the last two are Before and After Change.
class ProgramParameter : public CInstPresetBase {
public:
    static constexpr int kMostPrograms = 9999;

    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }

    /// Those that a Preset output reaches, depth first in link order.
    static std::vector<ProgramParameter*> Below(CInstOutput& presets);

    int GetProgramCount() const { return m_programCount; }
    int GetCurrentProgram() const { return m_program; }
    /// So many of the host's parameters it stands for.
    virtual int GetEntryCount() const { return 1; }
    /// Then the host records the parameter, and isn't listened to.
    bool IsRecording() const { return m_recording; }

    const PresetValue& GetValue() const { return m_value; }
    const PresetValue& GetStored(int program) const { return m_stored.at(program); }

    /// Sends nothing. A value of another type, or a program that there isn't, is ignored.
    void SetStored(int program, const PresetValue& value);
    /// Takes up what the current program stores.
    void RecallProgram() { SetValue(m_stored[m_program]); }
    /// Makes a value the current one, and leaves the programs and the host alone.
    void SetValue(const PresetValue& value);

protected:
    static constexpr int kVersionWithCurrentValue = 72, kVersionWithOrder = 83;

    ProgramParameter(const Placement& placement, const PresetValue& blank);

    /// What a new program begins with.
    virtual PresetValue GetDefault() = 0;
    virtual void SendValues(int id) { Out(0).SendTrigger(id); }

    bool HasCurrentProgram() const { return m_program < m_programCount; }
    std::string ReadText(int in) { return In(in).GetString(NewTriggerId()); }
    /// An option that holds until something is linked to it.
    bool IsOnUnlessDenied(int in) { return !In(in).IsLinked() || In(in).GetBoolean(NewTriggerId()); }

    /// For an event of its own, whose echo it will ignore.
    int NewOwnId();
    void SendBeforeChange(int id) { Out(OutputCount() - 2).SendTrigger(id); }
    void SendAfterChange(int id) { Out(OutputCount() - 1).SendTrigger(id); }

    // A change begins with Before Change, and then the new value is fetched, since the trigger may have a say in it.

    /// Ends one that came from the schematic.
    void FinishChange(int id, PresetValue value);
    /// Tells the manager, and so the host, unless the change is the host's own.
    void ReportChange(int id);
    void SetRecording(int id, bool on);
    /// A whole change that the host asks for.
    void ChangeForHost(const std::function<PresetValue()>& fetch);

    /// So many programs or entries as there is room for, and no fewer than it has. The two multiply, and a few bytes of
    /// a file may ask for both.
    int Affordable(int wanted, int present, size_t bytesEach);

    static int ReadProgramCount(ArchiveReader& archive);
    /// Without any, it has one program with a blank value.
    void SetLoadedPrograms(std::vector<PresetValue> stored);

    PresetValue m_value;
    std::vector<PresetValue> m_stored; ///< never shrinks: programs that come back find their values
    OncePerId m_trigger;
    bool m_recording = false;

private:
    void L2R_GetPresetInsts(InstList& found, int in) override;
    void L2R_SetNProgs(int count, int in) override;
    void L2R_SetCurrentProg(int program, bool force, int in) override;
    void L2R_SaveCurrentProg(int in) override;

    void SetAndStore(PresetValue value);

    int m_programCount = 1;
    int m_program = 0;
    bool m_isFromRecord = false; ///< and so the value may belong to another program than the one that is current now
    bool m_restoring = false; ///< and so a control that repeats the value is no hand, of which the host would hear
    bool m_hasSaidItIsFull = false;
};
