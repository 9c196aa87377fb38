#pragma once

#include "model/inst.h"

/// The base of the components that are parameters: what a preset manager stores and a plug-in's host automates.
/// An array stands for several parameters, so each question names one by its index.
class CInstPresetBase : public CInst {
public:
    static constexpr int kNone = -1;

    /// Where the preset manager has put it.
    struct Numbers {
        int preset = kNone;    ///< in the table of stored values
        int parameter = kNone; ///< among the host's parameters
        int order = kNone;     ///< parameters are sorted by this, then by their names
    };

    using CInst::CInst;

    const Numbers& GetNumbers() const { return m_numbers; }
    void SetNumbers(Numbers numbers) { m_numbers = numbers; }

    virtual void SetParamValue(int parameter, float value) {}
    virtual float GetParamValue(int parameter) { return 0; }
    /// kNone asks for the name of the component itself.
    virtual std::string GetParamName(int parameter) { return {}; }
    virtual std::string GetParamDisplay(int parameter) { return {}; }
    virtual std::string GetParamLabel(int parameter) { return {}; }
    virtual bool IsStoredInPresets() { return false; }
    virtual bool IsAutomatable() { return false; }
    virtual int GetParamIndex() const { return kNone; }
    virtual bool IsStringParam() const { return false; }

    bool IsPreset() const { return GetKind() == Kind::VstParameter; }
    bool IsPresetArray() const { return GetKind() == Kind::VstParameterArray; }

    void L2R_SetLock(bool locked, int in) override { m_bLocked = locked; }

protected:
    bool m_bApplying = false; ///< while a new value goes out, its echo is ignored
    bool m_bLocked = false;

private:
    Numbers m_numbers;
};
