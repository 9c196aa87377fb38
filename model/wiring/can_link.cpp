#include "model/wiring/can_link.h"

#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"

namespace {

using enum ConnectorType;
using Types = std::initializer_list<ConnectorType>;

struct Conversion {
    Types from, to;
};

// clang-format off
const Conversion kConversions[] = {
    {{Float, Int, Boolean, String, Trigger},     {Float, Int, Boolean, String, Trigger}},
    {{FloatArray, IntArray, StringArray, Graph}, {Float, Int, String, Trigger}},
    {{Code, Midi, MemArray},                     {String}},
    {{String},                                   {Colour, Pen, Font, StringFormat, Area, Graph}},
    {{String},                                   {FloatArray, IntArray, StringArray}},
    {{Float, Int, Boolean},                      {Stream, Poly, Mono, Mono4}},
    {{Stream},                                   {Poly, Mono, Mono4}},
    {{Poly, Mono, Mono4},                        {Stream}},
    {{StreamBoolean},                            {PolyBoolean, MonoBoolean}},
    {{PolyBoolean, MonoBoolean},                 {StreamBoolean}},
    {{Mem, MemStereo, MemMono},                  {Mem, MemStereo, MemMono, Trigger}},
    {{Area, Colour, Pen, Font, Bitmap},          {Trigger}},
};
// clang-format on

ConnectorType InSinglePrecision(ConnectorType type)
{
    switch (type) {
    case StreamDouble: return Stream;
    case PolyDouble: return Poly;
    case MonoDouble: return Mono;
    case Mono4Double: return Mono4;
    default: return type;
    }
}

/// What helps with the two mistakes that everybody makes.
const char* Advice(ConnectorType from, ConnectorType to)
{
    if (from == Poly && to == Mono)
        return " Put a Poly to Mono between them.";
    return IsStream(from) && to == Float ? " A stream changes with every sample, and a Float is one value." : "";
}

} // namespace

bool CanLink(ConnectorType from, ConnectorType to)
{
    from = InSinglePrecision(from);
    to = InSinglePrecision(to);
    return from == to || from == Template || to == Template ||
           std::ranges::any_of(kConversions, [&](const Conversion& conversion) {
               return std::ranges::count(conversion.from, from) > 0 && std::ranges::count(conversion.to, to) > 0;
           });
}

std::string WhyNotLink(const CInstOutput& start, const CInstInput& end)
{
    const ConnectorType from = start.GetType(), to = end.GetType();
    if (!CanLink(from, to))
        return std::string(GetConnTypeName(from)) + " can't be linked to " + std::string(GetConnTypeName(to)) + '.' +
               Advice(from, to);
    const bool linked = std::ranges::any_of(start.Links(), [&](const CLink* link) { return &link->End() == &end; });
    return linked ? "These two are linked already." : "";
}
