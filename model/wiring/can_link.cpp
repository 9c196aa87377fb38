#include "model/wiring/can_link.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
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

/// A component that makes the one of the other.
struct Bridge {
    Types from, to;
    Kind between;
};

// clang-format off
const Bridge kBridges[] = {
    {{StreamDouble},                                    {Stream},                                   Kind::DoubleToStream},
    {{Stream, Float, Int, Boolean},                     {StreamDouble},                             Kind::StreamToDouble},
    {{Stream, Float, Int},                              {PolyInt},                                  Kind::PolyToPolyInt},
    {{PolyInt},                                         {Stream},                                   Kind::PolyIntToPoly},
    {{Stream},                                          {Float, Int, Boolean, String, Trigger},     Kind::MonoToFloat},
    {{Stream},                                          {FloatArray},                               Kind::MonoToGraph},
    {{String},                                          {Stream},                                   Kind::Float},
    {{FloatArray},                                      {Stream},                                   Kind::FloatArrayToPoly},
    {{Midi},                                            {Voices},                                   Kind::MidiToVoices},
    {{Midi},                                            {Stream, StreamBoolean},                    Kind::MidiToPoly},
    {{Voices},                                          {Stream, StreamBoolean},                    Kind::VoicesToPoly},
    {{Midi},                                            {Float, Int, Boolean, Trigger},             Kind::MidiSplitter},
    {{Float, Int, Boolean, String, Trigger},            {Midi},                                     Kind::MidiEvent},
    {{FloatArray},                                      {Mem},                                      Kind::FloatArrayToMem},
    {{Mem, MemStereo, MemMono},                         {Stream},                                   Kind::WaveRead},
    {{Float, Int},                                      {Area},                                     Kind::FloatToArea},
    {{Area},                                            {Float, Int, String},                       Kind::AreaToFloat},
    {{Float, Int},                                      {Colour},                                   Kind::IntToColour},
    {{Colour},                                          {Float, Int, String},                       Kind::ColourToInt},
    {{View},                                            {Mouse},                                    Kind::MouseArea},
    {{View},                                            {Area},                                     Kind::ViewArea},
    {{View},                                            {Float, Int, String},                       Kind::ViewSize},
    {{Mouse},                                           {Float, Int, String, Trigger},              Kind::MouseLeftDown},
    {{String},                                          {Bitmap},                                   Kind::Bitmap},
    {{Bitmap},                                          {Float, Int, String},                       Kind::BitmapSize},
};
// clang-format on

/// The usual source of an input that few kinds can feed.
const std::pair<ConnectorType, Kind> kUsualSources[] = {
    {View, Kind::ModuleGui}, {Mouse, Kind::MouseArea}, {Voices, Kind::MidiToVoices}};

template <class Row>
const Row* FindRow(std::span<const Row> table, ConnectorType from, ConnectorType to)
{
    const auto row = std::ranges::find_if(table, [&](const Row& each) {
        return std::ranges::count(each.from, OpenedType(from)) > 0 && std::ranges::count(each.to, OpenedType(to)) > 0;
    });
    return row == table.end() ? nullptr : &*row;
}

/// With its article.
std::string NameOf(Kind kind)
{
    const std::string name(GetSymbol(kind)->GetDisplayName());
    return (name.find_first_of("AEIO") == 0 ? "an " : "a ") + name;
}

std::string Advise(ConnectorType from, ConnectorType to)
{
    if (const Bridge* bridge = FindRow<Bridge>(kBridges, from, to))
        return "Put " + NameOf(bridge->between) + " between them.";
    const auto usual = std::ranges::find(kUsualSources, to, &std::pair<ConnectorType, Kind>::first);
    return usual == std::end(kUsualSources) ? "" : "Link " + NameOf(usual->second) + " to it.";
}

std::string Refuse(ConnectorType from, ConnectorType to, const std::string& advice)
{
    return std::string(GetConnTypeName(from)) + " can't be linked to " + std::string(GetConnTypeName(to)) + '.' +
           (advice.empty() ? "" : ' ' + advice);
}

std::string Refuse(ConnectorType from, ConnectorType to)
{
    return Refuse(from, to, Advise(from, to));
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

/// By its own wish, and not by that of components further on.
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
                if (IsCompiled(input->GetType()))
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
    return OpenedType(from) == OpenedType(to) || from == Template || to == Template ||
           FindRow<Conversion>(kConversions, from, to);
}

bool Carries(const CInstOutput& source, const CInstInput& consumer)
{
    const CInst& owner = source.GetOwner();
    const bool readsItsOwnWay = consumer.GetOwner().GetKind() == Kind::Assembler && IsDouble(source.GetType());
    return CanLink(source.GetType(), consumer.GetType()) || owner.AlsoGives(consumer.GetType()) || readsItsOwnWay;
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
        return Refuse(Poly, Mono, "Put a Poly to Mono between them.");
    if (any_of(wire.sources, AddsVoices) && any_of(wire.consumers, AddsVoices))
        return Refuse(Mono, Poly, "The voices are added up already: leave out the second Poly to Mono.");
    return "";
}

std::string WhyNotLink(const CInstOutput& start, const CInstInput& end)
{
    if (std::ranges::any_of(start.Links(), [&](const CLink* link) { return &link->End() == &end; }))
        return "These two are linked already.";
    return WhyNotCarry(start, end);
}
