/// Components that carry a manager's words to its parameters, and their changes back.
#pragma once

#include "model/inst.h"

/// Passes all that a manager says on to some outputs.
class PresetRouter : public CInst {
public:
    using CInst::CInst;

protected:
    virtual std::vector<CInstOutput*> Onward() = 0;
    void L2R_SetProgNames(PresetOutline& outline, int in) override { Pass(&CInstOutput::SetProgNames, outline); }

private:
    void L2R_GetPresetInsts(InstList& found, int in) override { Pass(&CInstOutput::GetPresetInsts, found); }
    void L2R_SetNProgs(int count, int in) override { Pass(&CInstOutput::SetNProgs, count); }
    void L2R_SetCurrentProg(int to, bool force, int in) override { Pass(&CInstOutput::SetCurrentProg, to, force); }
    void L2R_SaveCurrentProg(int in) override { Pass(&CInstOutput::SaveCurrentProg); }
    void L2R_SetLock(bool locked, int in) override { Pass(&CInstOutput::SetLock, locked); }

    template <class Push, class... Arguments>
    void Pass(Push push, Arguments&... arguments)
    {
        for (CInstOutput* output : Onward())
            (output->*push)(arguments...);
    }
};

/// "Preset Section": a heading over the parameters behind it.
class CInstPresetSection : public PresetRouter {
public:
    using PresetRouter::PresetRouter;

private:
    enum { kPreset, kHeading };

    std::vector<CInstOutput*> Onward() override { return {&Out(0)}; }
    void L2R_SetProgNames(PresetOutline& outline, int in) override;
    void R2L_PresetChange(int id, CInst& parameter, int out) override { In(kPreset).PresetChange(id, parameter); }
};

/// "To Child Presets": reaches every To Parent Manager in the modules beside it, but for those that have a manager of
/// their own.
class CInstPresetChildren : public PresetRouter {
public:
    using PresetRouter::PresetRouter;

private:
    std::vector<CInstOutput*> Onward() override;
};

/// "To Parent Manager": the other end of that way.
class CInstPresetInParent : public CInst {
public:
    using CInst::CInst;

private:
    void R2L_PresetChange(int id, CInst& parameter, int out) override;
};
