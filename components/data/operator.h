/// The bases of components whose output follows from their inputs, and the two macros that make tables of them.
#pragma once

#include "components/data/holder.h"

/// Holds nothing: it passes each trigger on once, and reckons when it is pulled.
class CInstOperator : public CInst {
public:
    using CInst::CInst;

protected:
    void L2R_Trigger(int id, int in) override
    {
        if (m_trigger.Enter(id))
            TriggerOutputs(id);
    }

private:
    OncePerId m_trigger;
};

/// For what is costlier: it reckons when a trigger comes, and keeps the result for the pulls that follow.
template <class T>
class CInstCachedOperator : public CInstComputedHolder<T> {
public:
    using CInstComputedHolder<T>::CInstComputedHolder;

protected:
    /// For a pull that belongs to no trigger of its own. During a fan-out, that trigger may be yet to come.
    virtual bool MayBeOutdated(int id) { return m_pull.Enter(id) && this->InTriggerFanOut(); }

private:
    void L2R_Trigger(int id, int in) override
    {
        if (!m_trigger.Enter(id))
            return;
        this->Recompute(id);
        this->Out(0).SendTrigger(id);
    }

    bool RecomputesFor(int id) override { return !m_trigger.HasSeen(id) && MayBeOutdated(id); }
    void OnInputLinksChanged(int in) override { this->Forget(); }

    OncePerId m_trigger, m_pull;
};

/// Calls a function with the component's inputs, which are pulled in their order.
template <class Result, class... Operands>
Result ApplyToInputs(Result (*function)(Operands...), const CInst& inst, const ValueRequest& request)
{
    return [&]<size_t... in>(std::index_sequence<in...>)
    {
        return std::apply(function,
                          std::tuple<Operands...>{Pull<Operands>(inst.In(in), request.id, request.reference)...});
    }
    (std::index_sequence_for<Operands...>());
}

#define OPERATOR_CLASS(Class, Base, Result, operands, expression, hook, request)                                       \
    class Class : public Base {                                                                                        \
        using Parent = Base;                                                                                           \
        using Parent::Parent;                                                                                          \
        static Result Function operands { return expression; }                                                         \
        void hook override { m_value = ApplyToInputs(Function, *this, request); }                                      \
    }

template <class T>
using CInstOperatorOf = CInstHolder<T, CInstOperator>;

/// A component of this name whose output is this expression of its inputs.
#define OPERATOR(Class, Result, operands, expression)                                                                  \
    OPERATOR_CLASS(Class, CInstOperatorOf<Result>, Result, operands, expression, Update(const ValueRequest& request),  \
                   request)
#define CACHED_OPERATOR(Class, Result, operands, expression)                                                           \
    OPERATOR_CLASS(Class, CInstCachedOperator<Result>, Result, operands, expression, Compute(int id), {id})
