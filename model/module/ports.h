#pragma once

#include "model/wiring/adaptive_type.h"
#include "model/wiring/relay.h"

/// What a module's connector looks like from within. A port has two sides of one type: its own connector, and the
/// module's. Most kinds have a fixed type; Module Input and Module Output take theirs from their links or the user.
class CInstPort : public CInstRelay {
public:
    using CInstRelay::CInstRelay;

    /// The user chose Poly, Mono or one of their Boolean twins.
    bool IsFixedStream() const;

    void SetPos(Point at) override;
    void LoadBin(ArchiveReader& archive, int version) override;
    void OnPasted() override;

protected:
    virtual Connector& InnerSide() const = 0;
    virtual Connector& OuterSide() const = 0;

    bool IsAdaptive() const;
    /// Adaptive, and its type wasn't chosen.
    bool FollowsLinks() const;
    ConnectorType GetType() const { return InnerSide().GetType(); }
    void SetType(ConnectorType type);
    /// Stream or StreamBoolean while it is of that family, else None.
    ConnectorType OpenType() const { return m_adaptive.OpenType(GetType()); }

    /// A Template takes the type that a link brings, if that is one.
    void Adopt(ConnectorType type);
    /// With no link left on either side, a type that came with them goes.
    void ForgetTypeIfUnlinked();
    void LoadType(int code, ArchiveReader& archive, int version);

    AdaptiveType m_adaptive;
};

class CInstAllIn : public CInstPort {
public:
    explicit CInstAllIn(const Placement& placement);

    /// The module's input.
    CInstInput& Outside() const { return *m_outside; }

    /// What the module writes beside its input: the port's label when this is empty, nothing when it is "<0>".
    const std::string& GetCaption() const { return m_caption; }
    void SetCaption(std::string caption) { m_caption = std::move(caption); }

    void ResolveType();
    void OnOutsideLinksChanged();
    void ReLinkAllFromOutside(int id);

    void OnEnterModule() override;
    void OnLeaveModule() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

    void OnOutputLinksChanged(int out) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    bool IsOutputTypeChoosable(int out) const override { return IsAdaptive(); }
    void SetOutputType(int out, ConnectorType type) override;

protected:
    CInstInput* InputBehind(int out) override { return m_outside; }
    CInstOutput* OutputBehind(int in) override { return nullptr; }
    Connector& InnerSide() const override { return Out(0); }
    Connector& OuterSide() const override { return *m_outside; }

private:
    /// Opens the stream again, and lets the consumers within say what they need.
    void Reopen(ConnectorType open);

    std::unique_ptr<CInstInput> m_outsideWhileAway; ///< the module owns it while the port is in
    CInstInput* m_outside;
    std::string m_caption;
};

class CInstAllOut : public CInstPort {
public:
    explicit CInstAllOut(const Placement& placement);

    /// The module's output.
    CInstOutput& Outside() const { return *m_outside; }

    void ResolveType();
    void OnOutsideLinksChanged();
    void SetTypeFromOutside(int id, ConnectorType type);

    void OnEnterModule() override;
    void OnLeaveModule() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;

    void OnInputLinksChanged(int in) override;
    void L2R_ReLinkAll(int id, int in) override;
    void L2R_RelinkInLinksChanged(int id, int in) override;
    bool IsInputTypeChoosable(int in) const override { return IsAdaptive(); }
    void SetInputType(int in, ConnectorType type) override;

protected:
    CInstInput* InputBehind(int out) override { return nullptr; }
    CInstOutput* OutputBehind(int in) override { return m_outside; }
    Connector& InnerSide() const override { return In(0); }
    Connector& OuterSide() const override { return *m_outside; }

private:
    /// Opens the stream again, and lets the consumers outside say what they need.
    void Reopen(ConnectorType open);

    std::unique_ptr<CInstOutput> m_outsideWhileAway; ///< the module owns it while the port is in
    CInstOutput* m_outside;
};
