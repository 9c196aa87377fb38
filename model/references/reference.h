#pragma once

#include "model/inst.h"
#include "model/references/ref_var.h"

/// Shows another module in its own place, as if that one had the reference's inputs and its own copies of the texts of
/// the edits in reference mode.
///
/// Input 0 takes the pointer to the module, and the others mirror the module's. It follows the pointer after each edit,
/// and when it is drawn.
class CInstReference : public CInst {
public:
    using CInst::CInst;

    CInstCustom* GetReferencedModule() const { return m_module.Get(); }
    /// The text at the input that mirrors one of the module's.
    std::string GetMirroredString(int id, int moduleInput);

    int GetVarCount() const { return m_vars.size(); }
    /// How many of them come before those of a module within the referenced one.
    int GetVarBase(const CInstCustom& module) const;
    /// Null for an edit that the module didn't have when the variables were collected.
    CRefVarString* FindVar(const CInst& edit);
    /// Starts again from the module's own texts.
    void ClearVars();

    void Draw(Graphics& graphics, float zoom) override;
    Rect GetRect(float zoom) const override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    /// Keeps one spare connector on each side.
    void OnModuleLoaded() override;

private:
    void FollowPointer();
    void MirrorInputs();
    void CollectVars(const CInstCustom& module);
    // Make it if it would be the next one.
    void HaveInput(int in, ConnectorType type);
    void HaveOutput(int out, ConnectorType type);
    void AdjustInputs();
    void AdjustOutputs();

    WeakRef<CInstCustom> m_module;
    bool m_bound = false; ///< to a module, which may have gone since it last looked
    std::vector<CRefVarString> m_vars;
};
