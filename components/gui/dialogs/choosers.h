/// The components that open the desktop's dialogs. The trigger that opens one waits until it has closed.
#pragma once

#include "model/inst.h"

struct FileChoice;

class Chooser : public CInst {
public:
    using CInst::CInst;

protected:
    static constexpr int kOpen = 0;
    enum Output { kChosen, kOk, kCancel };

    /// Undo is no reason to open it.
    bool CanRelink(int in) const override { return in != kOpen; }

    auto Ask(auto dialog, const auto& question);
    /// Timers and notes go on while it is open, and would pile up more dialogs. Nor does one that was cancelled open
    /// again within the same event: in a loop, the user could never leave it.
    bool MayOpen() const;
    void Cancel(int id);

private:
    bool m_isOpen = false;
    uint64_t m_cancelledCause = 0;
};

class CInstColourDialog : public Chooser {
public:
    using Chooser::Chooser;

private:
    enum { kAlpha = 1, kSetColour };

    void L2R_Trigger(int id, int in) override;
    std::optional<Colour> R2L_GetColor(int id, int out) override;

    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void Show(int id);

    Colour m_chosen = kBlack;
    Colour m_opensWith = kBlack;
};

class CInstFileDialog : public Chooser {
public:
    using Chooser::Chooser;

private:
    enum { kFilter = 1, kType, kTitle, kFolder, kName, kExtension };

    void L2R_Trigger(int id, int in) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_path; }

    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {m_path}; }
    // Undo brings back the path. A file has none.
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    FileChoice ReadInputs(int id) const;

    std::string m_path;
};
