#pragma once

#include "model/interface/presets.h"
#include "model/once_per_id.h"
#include "model/wiring/connector.h"

#include <memory>

class ControlSink;

/// Where a component pushes its events to, and where its values are fetched.
class CInstOutput : public Connector {
public:
    CInstOutput(CInst& owner, const Pin& pin);
    ~CInstOutput();

    // One entry for each push: SendTrigger(id), Midi(id, message), Draw(id, request) and so on.
#define PULL(...)
#define PUSH(operation, Entry, Result, parameters, ...) Result Entry parameters;
#include "model/wiring/routes.def"

    /// A value that is read as another type is a new one to the components that have read it.
    void SetType(ConnectorType type);

    /// Whether one of its triggers is on its way: what reaches the owner meanwhile may have come round a loop.
    bool IsSending() const;
    /// Says that the owner will send one before the event is over.
    void DelayTrigger();
    bool HasDelayedTrigger() const;
    /// Whether that is for this input of the owner, which was read early.
    bool IsDelayedBy(uint32_t input) const
    {
        return (m_delayedBy & input) != 0 && HasDelayedTrigger();
    }
    /// Whether one is on its way to the components behind it, or will be. Some may have had it.
    bool HasPendingTrigger(int id);
    /// Another number each time that a trigger becomes pending, at whichever output, or that one is read early.
    static int GetPendingNumber();
    static void RenewPendingNumber();

    /// The owner's value, asked for by the output's own type and converted.
    float GetFloat(int id);
    int GetInt(int id);
    bool GetBoolean(int id);
    std::string GetString(int id, CInstReference* reference = nullptr);

    /// A Float, Int or Boolean. In a stream section the output stands for its owner, as a value in the data block.
    bool IsControl() const;
    void AllocateOffsets(int id, DataLayout& layout);
    /// From the latest allocation.
    int GetOffset();
    /// See DataLayout::FeedControlsTo.
    void Feed(ControlSink& sink, int offset);

    /// Tells the owner which type of stream a consumer needs. An open type makes all streams that lead here open again,
    /// and then all their consumers say anew what they need.
    void SetInOutType(int id, ConnectorType type);

    /// Tells the owner, and everything downstream.
    void OnLinkChanged();

private:
    struct DataSlots;
    DataSlots& Slots();

    std::unique_ptr<DataSlots> m_slots;
    uint64_t m_sendsForCause = 0, m_delayedForCause = 0;
    uint32_t m_delayedBy = 0; ///< a bit for each input of the owner
    OncePerId m_relink;
};
