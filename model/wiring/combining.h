#pragma once

#include "model/inst.h"
#include "model/walk.h"
#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"

#include <type_traits>

/// What a connector does about several links: each rule makes a call over some of them and combines the answers.
/// For the connectors' own use; routes.def says which operation follows which rule.

template <class Call>
using AnswerOf = std::invoke_result_t<Call, CLink&>;

template <class Call>
AnswerOf<Call> Over(CLink& link, Call& call)
{
    return link.Carry([&] { return call(link); });
}

/// The caller sees to it that they have one cause, where that matters.
template <class Call>
void EachForItself(const LinkList& links, Call call)
{
    WalkChangingList(links, [&](CLink& link) {
        Over(link, call);
        return true;
    });
}

template <class Call>
void Each(const LinkList& links, Call call)
{
    const Journey::Cause cause;
    EachForItself(links, call);
}

template <class Call>
AnswerOf<Call> First(const LinkList& links, Call call)
{
    return links.empty() ? AnswerOf<Call>() : Over(*links.front(), call);
}

/// The first answer that isn't the neutral one.
template <class Call>
AnswerOf<Call> UntilAnswered(const LinkList& links, Call call)
{
    AnswerOf<Call> answer{};
    WalkChangingList(links, [&](CLink& link) { return (answer = Over(link, call)) == AnswerOf<Call>{}; });
    return answer;
}

/// The same from the last link to the first: in a view, what was linked last lies on top.
template <class Call>
AnswerOf<Call> Topmost(const LinkList& links, Call call)
{
    for (size_t i = links.size(); i-- > 0;)
        if (i < links.size())
            if (const AnswerOf<Call> answer = Over(*links[i], call))
                return answer;
    return {};
}

/// Numbers are added, texts joined.
template <class Call>
AnswerOf<Call> Sum(const LinkList& links, Call call)
{
    AnswerOf<Call> sum{};
    EachForItself(links, [&](CLink& link) { sum += call(link); });
    return sum;
}

/// Calls an operation of a connector's owner, with the connector's index behind the arguments.
template <auto Operation, class... Arguments>
auto CallOwner(const Connector& connector, Arguments&&... arguments)
{
    return (connector.GetOwner().*Operation)(arguments..., connector.GetIndex());
}

template <auto Operation, class... Arguments>
auto CallOwner(const CInstOutput& output, Arguments&&... arguments)
{
    if (HasTriggers(output.GetType()))
        output.GetOwner().CatchUp();
    return CallOwner<Operation>(static_cast<const Connector&>(output), arguments...);
}

/// For routes.def: (a, b) becomes `, a, b`, and () nothing.
#define AFTER_COMMA(...) __VA_OPT__(, ) __VA_ARGS__

/// For routes.def: keeps a definition for each rule but ByHand.
#define UNLESS_BY_HAND_ByHand(...)
#define UNLESS_BY_HAND_Each(...) __VA_ARGS__
#define UNLESS_BY_HAND_First(...) __VA_ARGS__
#define UNLESS_BY_HAND_UntilAnswered(...) __VA_ARGS__
#define UNLESS_BY_HAND_Topmost(...) __VA_ARGS__
#define UNLESS_BY_HAND_Sum(...) __VA_ARGS__
#define UNLESS_BY_HAND_ElementWise(...) __VA_ARGS__
