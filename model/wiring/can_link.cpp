#include "model/wiring/can_link.h"

#include "catalogue/kinds.h"
#include "model/inst.h"
#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"

namespace {

using enum ConnectorType;
using Types = std::initializer_list<ConnectorType>;

struct Conversion {
    Types from, to;
};

// clang-format off
/// Of streams, the open types stand for their families.
const Conversion kConversions[] = {
    {{Float, Int, Boolean, String, Trigger},                {Float, Int, Boolean, String, Trigger}},
    {{FloatArray, IntArray, StringArray, Graph},            {Float, Int, String, Trigger}},
    {{Graph},                                               {FloatArray}},
    {{Code, Midi, MemArray, Voices, Preset},                {String}},
    {{String},                                              {Colour, Pen, Font, StringFormat, Area, Graph}},
    {{String},                                              {FloatArray, IntArray, StringArray}},
    {{Float, Int, Boolean},                                 {Stream}},
    {{Stream, StreamBoolean, StreamDouble, PolyInt, Frame}, {Code}},
    {{Mem, MemStereo, MemMono},                             {Mem, MemStereo, MemMono, Trigger}},
    {{Area, Colour, Pen, Font, Bitmap},                     {Trigger}},
    {{StringFormat, MemArray, BitmapArray},                 {Trigger}},
};
// clang-format on

std::string Refuse(ConnectorType from, ConnectorType to)
{
    const std::string refusal =
        std::string(GetConnTypeName(from)) + " can't be linked to " + std::string(GetConnTypeName(to)) + '.';
    if (IsDouble(from) && IsStream(to))
        return refusal + " Put a Double to Stream between them.";
    if (IsDouble(to) && CanLink(from, Stream))
        return refusal + " Put a Stream to Double between them.";
    if (IsStream(from) && to == Float)
        return refusal + " A stream changes with every sample, and a Float is one value.";
    return refusal;
}

bool Carries(const CInstOutput& source, const CInstInput& consumer)
{
    const CInst& owner = source.GetOwner();
    const bool readsItsOwnWay = consumer.GetOwner().GetKind() == Kind::Assembler && IsDouble(source.GetType());
    return CanLink(source.GetType(), consumer.GetType()) || owner.AlsoGives(consumer.GetType()) || readsItsOwnWay;
}

// A stream component plays in whichever section hears it: for each voice, for the sum of them, or in both. But a voice
// is silent outside the voices' section, and their sum is silent within it.

bool MakesVoices(const Connector* connector)
{
    const Kind kind = connector->GetOwner().GetKind();
    return kind == Kind::MidiToPoly || kind == Kind::VoicesToPoly;
}

bool AddsVoices(const Connector* connector)
{
    const Kind kind = connector->GetOwner().GetKind();
    return kind == Kind::PolyToMono || kind == Kind::FirstChannelPolyToMono;
}

/// It asks for that by itself, and not for those that it feeds.
bool IsHeardInSum(const CInstInput* consumer)
{
    const ConnectorType declared = consumer->GetOwner().DeclaredType(*consumer);
    return ClaimOf(IsSettled(declared) ? declared : consumer->GetType()) > ClaimOf(Poly);
}

bool IsRunThrough(const Connector* end)
{
    return IsCompiled(end->GetType()) && !AddsVoices(end) && !end->GetOwner().AsModule();
}

/// From the ends of a wire on, through the components that the stream runs through.
void FollowStreams(Wire& wire)
{
    for (size_t i = 0; i < wire.sources.size(); ++i)
        if (const CInstOutput* source = wire.sources[i]; IsRunThrough(source))
            for (const auto& input : source->GetOwner().Inputs())
                wire.AddSourcesOf(*input);
    for (size_t i = 0; i < wire.consumers.size(); ++i)
        if (const CInstInput* consumer = wire.consumers[i]; IsRunThrough(consumer))
            for (const auto& output : consumer->GetOwner().Outputs())
                if (IsCompiled(output->GetType()))
                    wire.AddConsumersOf(*output);
}

} // namespace

bool CanLink(ConnectorType from, ConnectorType to)
{
    from = OpenedType(from);
    to = OpenedType(to);
    return from == to || from == Template || to == Template ||
           std::ranges::any_of(kConversions, [&](const Conversion& conversion) {
               return std::ranges::count(conversion.from, from) > 0 && std::ranges::count(conversion.to, to) > 0;
           });
}

std::string WhyNotCarry(const CInstOutput& start, const CInstInput& end)
{
    using std::ranges::any_of;
    Wire wire;
    wire.AddSource(start);
    wire.AddConsumer(end);
    for (const CInstOutput* source : wire.sources)
        for (const CInstInput* consumer : wire.consumers)
            if (!Carries(*source, *consumer))
                return Refuse(source->GetType(), consumer->GetType());
    if (wire.copiesForConsumers && any_of(wire.sources, IsDouble, &Connector::GetType))
        return Refuse(StreamDouble, Stream);
    if (wire.copiesSources && any_of(wire.consumers, IsDouble, &Connector::GetType))
        return Refuse(Stream, StreamDouble);

    FollowStreams(wire);
    if (any_of(wire.sources, MakesVoices) && (wire.leavesSchematic || any_of(wire.consumers, IsHeardInSum)))
        return Refuse(Poly, Mono) + " Put a Poly to Mono between them.";
    if (any_of(wire.sources, AddsVoices) && any_of(wire.consumers, AddsVoices))
        return Refuse(Mono, Poly);
    return "";
}

std::string WhyNotLink(const CInstOutput& start, const CInstInput& end)
{
    if (std::ranges::any_of(start.Links(), [&](const CLink* link) { return &link->End() == &end; }))
        return "These two are linked already.";
    return WhyNotCarry(start, end);
}
