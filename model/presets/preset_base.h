#pragma once

#include "model/inst.h"

/// The base of the components that are parameters: what a preset manager stores and a plug-in's host automates.
/// An array stands for several parameters, so each question names one by its index.
class CInstPresetBase : public CInst {
public:
    static constexpr int kNone = -1;

    using CInst::CInst;

    /// The host sees parameters sorted by this, then by their names.
    int GetOrder() const { return m_order; }
    void SetOrder(int order) { m_order = order; }
    /// Where the preset manager has put it among the host's parameters; for an array, its first entry.
    int GetFirstIndex() const { return m_firstIndex; }
    void SetFirstIndex(int index) { m_firstIndex = index; }

    virtual void SetParamValue(int parameter, float value) {}
    virtual float GetParamValue(int parameter) { return 0; }
    /// kNone asks for the name of the component itself.
    virtual std::string GetParamName(int parameter) { return {}; }
    virtual std::string GetParamDisplay(int parameter) { return {}; }
    virtual std::string GetParamLabel(int parameter) { return {}; }
    virtual bool IsStoredInPresets() { return false; }
    virtual bool IsAutomatable() { return false; }
    /// Of the value that the schematic is working on.
    virtual int GetParamIndex() const { return m_firstIndex; }
    virtual bool IsStringParam() const { return false; }
    virtual bool IsPresetArray() const { return false; }

    void L2R_SetLock(bool locked, int in) override { m_bLocked = locked; }

protected:
    bool m_bApplying = false; ///< while a new value goes out, its echo is ignored
    bool m_bLocked = false;

private:
    int m_order = kNone;
    int m_firstIndex = kNone;
};
