/// The two ends of a bus.
#pragma once

#include "components/data/routing/bus_box.h"
#include "components/data/routing/stream_passes.h"

// For bus_values.def: (a, b) becomes `a, b`.
#define WITHOUT_BRACKETS(...) __VA_ARGS__

/// "Bus Create": answers for each name from the input of that name.
class CInstBusGroup : public CInstBusBox {
public:
    explicit CInstBusGroup(const Placement& placement) : CInstBusBox(placement, Side::Inputs) {}

private:
    enum { kFirstChannel = 1 };

    CInstInput& Channel(int channel) const { return In(kFirstChannel + channel); }
    /// The first of this name; null for none.
    CInstInput* FindChannel(BusName bus);
    bool IsChannel(int in) { return in >= kFirstChannel && in < kFirstChannel + ChannelCount(); }

    void L2R_GetConsumers(Wire& wire, int in) override;
    void OnInputLinksChanged(int in) override;
    void L2R_Trigger(int id, int in) override;

    void R2L_BusGetNames(int id, StringArray& names, int out) override;
    std::string R2L_BusGetString(BusName bus, int id, int out) override;
#define BUS_VALUE(X, Result, parameters, arguments)                                                                    \
    Result R2L_BusGet##X(BusName bus, WITHOUT_BRACKETS parameters, int out) override;
#include "components/data/routing/bus_values.def"

    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    bool HandsOnControls(int in) const override
    {
        return in != kNames;
    }
    void R2L_BusSetInOutType(BusName bus, int id, ConnectorType type, int out) override;
    void R2L_BusAllocateOffsets(BusName bus, int id, DataLayout& layout, int out) override;
    int R2L_BusGetOffset(BusName bus, int out) override;
    void R2L_BusCompile(BusName bus, int id, int stage, CodeBuffer& code, int out) override;
    void R2L_BusInitData(BusName bus, int id, CPolySection& section, int out) override;
    void R2L_BusInitSound(BusName bus, int id, CSoundProcess& process, int lane, int out) override;
    void R2L_BusGetCompileInsts(BusName bus, int id, InstList& found, int out) override;
    void L2R_GetCompileInsts(int id, InstList& found, int in) override;
    void L2R_ReLink(int id, int in) override;

    OncePerId m_relink;
};

/// "Bus Extract": each output asks the bus for its name, and takes the type that its consumers need. A stream is copied
/// into a slot of the output's own.
class CInstBusEnd : public CInstBusBox {
public:
    explicit CInstBusEnd(const Placement& placement) : CInstBusBox(placement, Side::Outputs) {}

private:
    enum { kBus = 1 };

    struct Guards : StreamPasses {
        OncePerId trigger, typeRequest, collection;
    };

    CInstInput& Bus() const { return In(kBus); }
    /// None for an output beyond the names.
    std::optional<std::string> NameOf(int out);
    /// The same for one that the latest allocation gave no slot.
    std::optional<std::string> StreamNameOf(int out);
    Guards& GuardsOf(int out);

    void R2L_GetSources(Wire& wire, int out) override;
    void OnOutputLinksChanged(int out) override { FollowLinks(out); }
    void L2R_Trigger(int id, int in) override;
    void L2R_BusTriggerId(BusName bus, int id, int in) override;

    bool R2L_GetBoolean(int id, int out) override { return R2L_GetInt(id, out) != 0; }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
#define BUS_VALUE(X, Result, parameters, arguments) Result R2L_Get##X(WITHOUT_BRACKETS parameters, int out) override;
#include "components/data/routing/bus_values.def"

    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override
    {
        return out < std::ssize(m_slots) ? m_slots[out] : 0;
    }
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    void R2L_InitData(int id, CPolySection& section, int out) override;
    void R2L_InitSound(int id, CSoundProcess& process, int lane, int out) override;
    void R2L_GetCompileInsts(int id, InstList& found, int out) override;
    void L2R_BusGetCompileInsts(BusName bus, int id, InstList& found, int in) override;
    void L2R_BusReLink(BusName bus, int id, int in) override;

    // By channel.
    std::vector<Guards> m_guards;
    std::vector<int> m_slots;
    OncePerId m_allocation;
};
