#include "model/wiring/output.h"

#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "model/wiring/change_watch.h"
#include "model/wiring/combining.h"
#include "model/wiring/data_layout.h"
#include "model/wiring/midi_ways.h"
#include "model/wiring/muting.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/threads/stack.h"

namespace {

int pendingNumber = 0;

} // namespace

/// Where a control's value stands in the data of the stream sections that it feeds.
struct CInstOutput::DataSlots {
    struct Slot {
        WeakRef<ControlSink> sink;
        int offset;
    };

    OncePerId allocation;
    int offset = 0;
    std::vector<Slot> fed;
};

CInstOutput::CInstOutput(CInst& owner, const Pin& pin) : Connector(owner, pin) {}

CInstOutput::~CInstOutput() = default;

// The pushes that only follow a rule.

#define PULL(...)
#define PUSH(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    UNLESS_BY_HAND_##Rule(Result CInstOutput::Entry parameters {                                                       \
        return Rule(Links(),                                                                                           \
                    [&](CLink& link) { return CallOwner<&CInst::operation>(link.End() AFTER_COMMA arguments); });      \
    })
#include "model/wiring/routes.def"

void CInstOutput::SetType(ConnectorType type)
{
    const ConnectorType before = GetType();
    Connector::SetType(type);
    if (OpenedType(before) == OpenedType(GetType()) || !IsLinked() || GetOwner().GetSynth().IsRewiring())
        return;
    const Muting muting(Muting::kEvents);
    SendTrigger(GetOwner().NewTriggerId());
}

void CInstOutput::AnnounceTrigger(int id)
{
    if (!HasTriggers(GetType()))
        return;
    for (CLink* link : Links()) {
        const bool bringsNothing =
            GetType() == ConnectorType::Trigger && link->End().GetType() != ConnectorType::Trigger;
        if (!bringsNothing && link->AdmitCollection(id) && !StackIsHalfUsed())
            CallOwner<&CInst::L2R_AnnounceTrigger>(link->End(), id);
    }
}

void CInstOutput::SendTrigger(int id)
{
    const Journey::Cause cause;
    const uint64_t number = Journey::current.GetCauseNumber();
    CInst& owner = GetOwner();
    if (owner.IsCatchingUp())
        return DelayTrigger();
    m_delayedBy &= ~owner.GetInputAtHand();
    if (m_delayedBy == 0)
        m_delayedForCause = 0;
    id = owner.IdToSend(id);
    {
        const ScopedValue sending(m_sendsForCause, number);
        if (Links().size() > 1 || owner.OutputCount() > 1) {
            RenewPendingNumber();
            owner.AnnounceAtFork(id, *this);
        }
        EachForItself(Links(), [&](CLink& link) {
            if (!Muting::Covers(link.End()) && link.AdmitPush(id))
                CallOwner<&CInst::TakeTrigger>(link.End(), id);
        });
    }
    if (!m_slots || m_slots->fed.empty() || !IsControl())
        return;
    const float value = GetFloat(id);
    for (const auto& [sink, offset] : m_slots->fed)
        if (sink)
            sink->SetFloatAtOffset(offset, value);
}

void CInstOutput::DelayTrigger()
{
    m_delayedBy = (HasDelayedTrigger() ? m_delayedBy : 0) | GetOwner().GetInputAtHand();
    m_delayedForCause = Journey::current.GetCauseNumber();
    RenewPendingNumber();
}

bool CInstOutput::HasDelayedTrigger() const
{
    return Journey::current.IsCausedBy(m_delayedForCause);
}

bool CInstOutput::HasPendingTrigger(int id)
{
    CInst& owner = GetOwner();
    owner.CatchUp();
    return IsSending() || HasDelayedTrigger() || owner.R2L_HasPendingTrigger(id, GetIndex());
}

int CInstOutput::GetPendingNumber()
{
    return pendingNumber;
}

void CInstOutput::RenewPendingNumber()
{
    pendingNumber += 2; // never -1, like an id
}

bool CInstOutput::IsSending() const
{
    return Journey::current.IsCausedBy(m_sendsForCause);
}

void CInstOutput::Midi(int id, const MidiMessage& message)
{
    if (!Links().empty() && std::ranges::all_of(Links(), &CLink::IsRefusing)) // a loop of chords unwinds
        return;
    CSynth& synth = GetOwner().GetSynth();
    std::unique_lock sameSample(synth.AudioLock(), std::defer_lock);
    if (message.IsNote()) // a buffer apart, two layers sound like a comb filter
        sameSample.lock();
    if (!synth.Service<MidiWays>().Follow(*this, message))
        return;
    Each(Links(), [&](CLink& link) {
        TellChangeWatch(link.End().GetOwner());
        CallOwner<&CInst::L2R_Midi>(link.End(), id, message);
    });
}

void CInstOutput::MouseEvent(int id, CMouseMsg& message)
{
    const auto deliver = [&](CLink& link) {
        if (message.IsCaptured() && !link.HoldsCapture())
            return;
        if (message.code == MouseCode::LeftDown)
            link.SetHoldsCapture(false);
        CallOwner<&CInst::L2R_MouseEvent>(link.End(), id, message);
    };
    // What was linked last is drawn on top, and is asked first.
    for (size_t i = Links().size(); i-- > 0 && !message.stop;)
        if (i < Links().size())
            Over(*Links()[i], deliver);
}

// Links and types

void CInstOutput::OnLinkChanged()
{
    Wire wire;
    wire.AddSource(*this);
    wire.SettleRelays();

    const Muting muting(Muting::kEvents); // a link that comes or goes tells of a value, and triggers nothing
    CInst& owner = GetOwner();
    owner.OnOutputLinksChanged(GetIndex());
    SetInOutType(owner.NewTriggerId(), ConnectorType::Stream);
    RelinkInLinksChanged(owner.NewTriggerId());
}

void CInstOutput::SetInOutType(int id, ConnectorType type)
{
    static std::vector<CInstOutput*> opened;
    static bool isUnderWay = false;
    {
        const ScopedValue request(isUnderWay, true);
        CallOwner<&CInst::R2L_SetInOutType>(*this, id, type);
        if (IsOpenStream(type))
            opened.push_back(this);
    }
    if (isUnderWay)
        return;

    const int notice = GetOwner().NewTriggerId();
    for (CInstOutput* output : std::exchange(opened, {})) {
        output->ReLinkAll(notice);
        for (const auto& sibling : output->GetOwner().Outputs()) // a component's outputs open together
            sibling->ReLinkAll(notice);
    }
}

// Streams

void CInstOutput::ReLink(int id)
{
    if (m_relink.Enter(id)) // a loop may lead through relays only
        Each(Links(), [&](CLink& link) { CallOwner<&CInst::L2R_ReLink>(link.End(), id); });
}

void CInstOutput::RelinkInLinksChanged(int id)
{
    if (IsStream(GetType()) && OpenedType(GetType()) != ConnectorType::StreamBoolean)
        Each(Links(), [&](CLink& link) { CallOwner<&CInst::L2R_RelinkInLinksChanged>(link.End(), id); });
}

void CInstOutput::L2R_GetCompileInsts(int id, InstList& found)
{
    if (!IsCompiled(GetType()))
        return;
    Each(Links(), [&](CLink& link) {
        CInstInput& consumer = link.End();
        if (link.AdmitCollection(id) && IsCompiled(consumer.GetType())) {
            CallOwner<&CInst::L2R_GetCompileInsts>(consumer, id, found);
            consumer.GetStreamCompileInsts(id, found);
        }
    });
}

bool CInstOutput::IsControl() const
{
    using enum ConnectorType;
    return GetType() == Float || GetType() == Int || GetType() == Boolean;
}

CInstOutput::DataSlots& CInstOutput::Slots()
{
    if (!m_slots)
        m_slots = std::make_unique<DataSlots>();
    return *m_slots;
}

void CInstOutput::AllocateOffsets(int id, DataLayout& layout)
{
    layout.AddComponent(GetOwner());
    if (!IsControl())
        CallOwner<&CInst::R2L_AllocateOffsets>(*this, id, layout);
    else if (Slots().allocation.Enter(id))
        Slots().offset = layout.AllocateControl(*this);
}

int CInstOutput::GetOffset()
{
    return IsControl() ? Slots().offset : CallOwner<&CInst::R2L_GetOffset>(*this);
}

void CInstOutput::Feed(ControlSink& sink, int offset)
{
    std::erase_if(Slots().fed, [&](const DataSlots::Slot& slot) { return !slot.sink || slot.sink.Get() == &sink; });
    Slots().fed.push_back({&sink, offset});
    sink.SetFloatAtOffset(offset, GetFloat(GetOwner().NewTriggerId()));
}
