#pragma once

#include "model/wiring/adaptive.h"

/// What a module's connector looks like from within. A port has two sides of one type: its own connector, and the
/// module's. Most kinds have a fixed type; Module Input and Module Output take theirs from their links or the user.
class CInstPort : public CInstAdaptive {
public:
    using CInstAdaptive::CInstAdaptive;

    void SetPos(Point at) override;
    void LoadBin(ArchiveReader& archive, int version) override;

protected:
    bool IsAdaptive() const;
    bool FollowsLinks() const override { return IsAdaptive() && CInstAdaptive::FollowsLinks(); }
    void LoadType(int code, ArchiveReader& archive, int version);
};

class CInstAllIn : public CInstPort {
public:
    explicit CInstAllIn(const Placement& placement);

    /// The module's input.
    CInstInput& Outside() const { return *m_outside; }

    /// What the module writes beside its input: the port's label when this is empty, nothing when it is "<0>".
    const std::string& GetCaption() const { return m_caption; }
    void SetCaption(std::string caption) { m_caption = std::move(caption); }

    void OnEnterModule() override;
    void OnLeaveModule() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

    void SettleType() override;
    bool IsOutputTypeChoosable(int out) const override { return IsAdaptive(); }

protected:
    CInstInput& FedSide() const override { return *m_outside; }
    CInstOutput& FeedingSide() const override { return Out(0); }

private:
    std::unique_ptr<CInstInput> m_outsideWhileAway; ///< the module owns it while the port is in
    CInstInput* m_outside;
    std::string m_caption;
};

class CInstAllOut : public CInstPort {
public:
    explicit CInstAllOut(const Placement& placement);

    /// The module's output.
    CInstOutput& Outside() const { return *m_outside; }

    void OnEnterModule() override;
    void OnLeaveModule() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void L2R_RelinkInLinksChanged(int id, int in) override;
    bool IsInputTypeChoosable(int in) const override { return IsAdaptive(); }

protected:
    CInstInput& FedSide() const override { return In(0); }
    CInstOutput& FeedingSide() const override { return *m_outside; }

private:
    std::unique_ptr<CInstOutput> m_outsideWhileAway; ///< the module owns it while the port is in
    CInstOutput* m_outside;
};
