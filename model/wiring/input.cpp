#include "model/wiring/input.h"

#include "model/synth.h"
#include "model/wiring/combining.h"
#include "model/wiring/mix.h"
#include "model/wiring/muting.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/scope.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"

namespace {

size_t heldByAllSums = 0; ///< of text

size_t TextIn(const auto& numbers) { return 0; }
size_t TextIn(const std::string& text) { return text.size(); }
size_t TextIn(const StringArray& texts)
{
    size_t length = 0;
    for (const std::string& text : texts)
        length += text.size();
    return length;
}

/// Whether what a text may be read as, an array of numbers too, comes back to the input's component. It can grow by one
/// round at each event, and then no journey is within a loop.
bool IsFedBack(const CInstInput& input)
{
    using enum ConnectorType;
    constexpr ConnectorType kLongTypes[] = {String, StringArray, FloatArray, IntArray, Graph};

    const CInst& owner = input.GetOwner();
    Wire wire;
    wire.goesAllTheWay = true;
    wire.AddSourcesOf(input);
    for (size_t i = 0; i < wire.sources.size(); ++i)
        for (const auto& in : wire.sources[i]->GetOwner().Inputs())
            if (std::ranges::count(kLongTypes, in->GetType()) > 0)
                wire.AddSourcesOf(*in);
    return std::ranges::count(wire.relays, &owner) > 0 ||
           std::ranges::any_of(wire.sources, [&](const CInstOutput* source) { return &source->GetOwner() == &owner; });
}

/// Nothing when it is too much text. A loop that joins texts is out of memory long before it is out of repeats: on the
/// way in if each round holds one, on the way back if each doubles it.
template <class Sum, class Add>
Sum AddUp(CInstInput& input, Add add)
{
    constexpr size_t kLongest = 16 << 20, kLongestInLoop = 256 << 10;

    const LinkList& links = input.Links();
    Sum sum;
    bool fits = true;
    Each(links, [&](CLink& link) {
        const ScopedValue holding(heldByAllSums, heldByAllSums + TextIn(sum));
        fits &= heldByAllSums <= kLongest;
        if (fits)
            add(sum, link);
    });
    const Journey& journey = Journey::current;
    const size_t length = TextIn(sum);
    if (links.size() > 1)
        fits &= length <= kLongest;
    if (length > kLongestInLoop)
        fits &= !journey.IsInLoop() && (links.size() == 1 || !IsFedBack(input));
    if (!fits || journey.IsOverdue()) {
        input.GiveUpOnText();
        sum.clear();
    }
    return sum;
}

/// As what the text of a String output answers a pull for another type.
template <auto Operation>
constexpr auto kReading = nullptr;
// clang-format off
template <> constexpr auto kReading<&CInst::R2L_GetColor>        = &TextReadings::AsColour;
template <> constexpr auto kReading<&CInst::R2L_GetPen>          = &TextReadings::AsPen;
template <> constexpr auto kReading<&CInst::R2L_GetFont>         = &TextReadings::AsFont;
template <> constexpr auto kReading<&CInst::R2L_GetStringFormat> = &TextReadings::AsFormat;
template <> constexpr auto kReading<&CInst::R2L_GetArea>         = &TextReadings::AsArea;
template <> constexpr auto kReading<&CInst::R2L_GetGraph>        = &TextReadings::AsFloats;
template <> constexpr auto kReading<&CInst::R2L_GetFloatArray>   = &TextReadings::AsFloats;
template <> constexpr auto kReading<&CInst::R2L_GetIntArray>     = &TextReadings::AsInts;
template <> constexpr auto kReading<&CInst::R2L_GetStringArray>  = &TextReadings::AsStrings;
// clang-format on

template <auto Operation, class... Arguments>
auto Ask(CInstOutput& source, std::unique_ptr<ArrayMix>& mix, Arguments&&... arguments)
{
    if constexpr (!std::is_null_pointer_v<std::remove_const_t<decltype(kReading<Operation>)>>) {
        if (source.GetType() == ConnectorType::String) {
            if (!mix)
                mix = std::make_unique<ArrayMix>();
            return [&](int id, auto... zoom) {
                mix->readings.Follow(source.GetString(id));
                return (mix->readings.*kReading<Operation>)(zoom...);
            }(arguments...);
        }
    }
    return CallOwner<Operation>(source, arguments...);
}

} // namespace

CInstInput::CInstInput(CInst& owner, const Pin& pin) : Connector(owner, pin) {}

CInstInput::~CInstInput() = default;

template <class Call>
auto CInstInput::ElementWise(const LinkList& links, Call call)
{
    using Array = std::remove_cvref_t<decltype(*call(*links.front()))>;
    if (links.size() < 2)
        return First(links, call);

    // Apart from the kept one, since a loop may come by here again meanwhile.
    Array whole = AddUp<Array>(*this, [&](Array& sum, CLink& link) {
        if (const Array* array = call(link)) {
            sum.resize(std::max(sum.size(), array->size()));
            for (size_t i = 0; i < array->size(); ++i)
                sum[i] += (*array)[i];
        }
    });
    if (!m_arrayMix)
        m_arrayMix = std::make_unique<ArrayMix>();
    return &std::as_const(std::get<Array>(m_arrayMix->sums) = std::move(whole));
}

// The pulls that only follow a rule.

#define PULL(operation, Entry, Result, parameters, arguments, Rule, relays)                                            \
    UNLESS_BY_HAND_##Rule(Result CInstInput::Entry parameters {                                                        \
        return Rule(Links(), [&](CLink& link) {                                                                        \
            return Ask<&CInst::operation>(link.Start(), m_arrayMix AFTER_COMMA arguments);                             \
        });                                                                                                            \
    })
#define PUSH(...)
#include "model/wiring/routes.def"

// The four values that convert into each other. The output converts, and the link counts repeats of all but a Float.

float CInstInput::GetFloat(int id)
{
    return Sum(Links(), [&](CLink& link) { return link.Start().GetFloat(id); });
}

int CInstInput::GetInt(int id)
{
    return Sum(Links(), [&](CLink& link) { return link.AdmitPull(id) ? link.Start().GetInt(id) : 0; });
}

bool CInstInput::GetBoolean(int id)
{
    return UntilAnswered(Links(), [&](CLink& link) { return link.AdmitPull(id) && link.Start().GetBoolean(id); });
}

bool CInstInput::HasPendingTrigger(int id)
{
    return UntilAnswered(Links(), [&](CLink& link) { return link.Start().HasPendingTrigger(id); });
}

std::string CInstInput::GetString(int id, CInstReference* reference)
{
    const auto append = [&](std::string& text, CLink& link) {
        if (link.AdmitPull(id))
            text = JoinTexts(std::move(text), link.Start().GetString(id, reference));
    };
    return AddUp<std::string>(*this, append);
}

void CInstInput::GiveUpOnText()
{
    for (CLink* link : Links())
        link->Freeze(CLink::Until::JourneysEnd);
}

// The mouse capture

void CInstInput::SetMouseCapture(int id)
{
    Each(Links(), [&](CLink& link) {
        link.SetHoldsCapture(true);
        CallOwner<&CInst::R2L_SetMouseCapture>(link.Start(), id);
    });
}

void CInstInput::ReleaseMouseCapture(int id)
{
    Each(Links(), [&](CLink& link) {
        link.SetHoldsCapture(false);
        CallOwner<&CInst::R2L_ReleaseMouseCapture>(link.Start(), id);
    });
}

// Types

void CInstInput::SetInOutType(int id, ConnectorType type)
{
    Each(Links(), [&](CLink& link) { link.Start().SetInOutType(id, type); });
}

ConnectorType CInstInput::GetFirstSourceType() const
{
    return IsLinked() ? Links().front()->Start().GetType() : ConnectorType::None;
}

// Buses

void CInstInput::GetChannel(int id, const std::string& name, OutputList& found)
{
    Each(Links(), [&](CLink& link) {
        if (link.AdmitCollection(id)) // a bus may be led back into itself
            CallOwner<&CInst::R2L_GetChannel>(link.Start(), id, name, found);
    });
}

// Links

void CInstInput::OnLinkChanged()
{
    // The owner may answer by rebuilding its connectors, this one included.
    CInst& owner = GetOwner();
    const int in = GetIndex();

    Wire wire;
    wire.AddConsumer(*this);
    wire.SettleRelays();

    const Muting muting(Muting::kEvents); // a link that comes or goes tells of a value, and triggers nothing
    const bool carriesValues = !IsStream(GetType()) && GetType() != ConnectorType::Midi;
    const bool isNewValue = IsLinked() || !owner.KeepsWhenUnlinked();
    if (carriesValues && isNewValue && owner.CanRelink(in) && !owner.GetSynth().IsRewiring() && !Muting::Covers(*this))
        owner.L2R_Trigger(owner.NewTriggerId(), in);
    owner.OnInputLinksChanged(in);
    owner.L2R_ReLinkAll(owner.NewTriggerId(), in);
    owner.L2R_RelinkInLinksChanged(owner.NewTriggerId(), in);
}
