#pragma once

#include "model/wiring/relay.h"

/// A relay with one way through, whose type follows its links until the user chooses one: a module's port, or either
/// end of a wireless link.
class CInstAdaptive : public CInstRelay {
public:
    using CInstRelay::CInstRelay;

    ConnectorType GetType() const { return FedSide().GetType(); }
    /// The user chose Poly, Mono or one of their twins. It then tells its sources, as a consumer would.
    bool IsFixedStream() const;

    void OnPasted() override;
    /// Tells its sources what the user chose.
    void Refresh() override;

    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;
    void SettleType() override;
    void L2R_ReLinkAll(int id, int in) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    void SetInputType(int in, ConnectorType type) override { Choose(type); }
    void SetOutputType(int out, ConnectorType type) override { Choose(type); }

protected:
    // Where things come in, and where they go out.
    virtual CInstInput& FedSide() const = 0;
    virtual CInstOutput& FeedingSide() const = 0;

    CInstInput* InputBehind(int out) override { return &FedSide(); }
    CInstOutput* OutputBehind(int in) override { return &FeedingSide(); }

    virtual bool FollowsLinks() const { return !m_isChosen; }
    /// Whether it follows its consumers between Poly and Mono.
    bool IsOpen() const;

    // The record has the type first, and then how it came by it.
    void LoadType(ConnectorType type, uint8_t origin, int version);
    uint8_t GetOrigin() const;

private:
    void SetType(ConnectorType type);
    void Choose(ConnectorType type);

    bool m_isChosen = false;     ///< by the user, so it stays when the links go
    bool m_isChosenOpen = false; ///< as a Stream or a StreamBoolean
};
