#pragma once

/// From values to poly streams, and between those of floats and of integers.

#include "components/dsp/value_cell.h"
#include "engine/streams/stream_component.h"

/// Every voice follows the input.
class CInstIntToPolyInt : public CInstDynBase2 {
public:
    explicit CInstIntToPolyInt(const Placement& placement);

    void L2R_Trigger(int id, int in) override { m_value.Set(In(0).GetInt(id)); }
    void Refresh() override { L2R_Trigger(NewTriggerId(), 0); }
    void L2R_ReLinkAll(int id, int in) override;

private:
    ValueCell<int32_t> m_value;
};

/// Every voice keeps what the input was when it started.
class CInstFloatToPoly : public CInstDynBase2 {
public:
    explicit CInstFloatToPoly(const Placement& placement);

    void L2R_Trigger(int id, int in) override { ReadInput(); }

private:
    void AllocateExtra(DataLayout& layout) override { ReadInput(); }
    void ReadInput() { m_value.Set(In(0).GetFloat(NewTriggerId())); }

    ValueCell<float> m_value;
};

class CInstPolyIntToPoly : public CInstDynBase2 {
public:
    explicit CInstPolyIntToPoly(const Placement& placement);
};

/// Rounds to the nearest integer, and ties to the even one.
class CInstPolyToPolyInt : public CInstDynBase2 {
public:
    explicit CInstPolyToPolyInt(const Placement& placement);

    void Refresh() override { L2R_ReLinkAll(NewTriggerId(), 0); }
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
};

/// Passes nothing: its consumers read what an unlinked input reads.
class CInstPolyToPoly : public CInst {
public:
    using CInst::CInst;
};
