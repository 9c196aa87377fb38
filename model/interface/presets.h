#pragma once

#include "model/interface/streams.h"

/// The headings of the preset sections, a line each, indented as the sections lie within each other.
struct PresetOutline {
    std::string text;
    int level = 0;
};

/// What a preset manager and its parameters say to each other over Preset links.
class InstPresets : public InstStreams {
public:
    virtual void L2R_GetPresetInsts(InstList& found, int in) {}
    virtual void L2R_SetNProgs(int count, int in) {}
    virtual void L2R_SetProgNames(PresetOutline& outline, int in) {}
    /// Without `force`, choosing the current program again does nothing.
    virtual void L2R_SetCurrentProg(int program, bool force, int in) {}
    virtual void L2R_SaveCurrentProg(int in) {}
    virtual void L2R_SetLock(bool locked, int in) {}
    virtual void L2R_SetVstParameter(int id, int parameter, float value, int in) {}

    virtual void R2L_PresetChange(int id, CInst& parameter, int out) {}

    /// Has a preset manager look for its parameters again.
    virtual void CollectParameters() {}
};
