/// The bases of components whose output follows from their inputs, and the two macros that make tables of them.
#pragma once

#include "components/data/holder.h"

/// Passes each trigger on once, and computes its value when that is pulled. So it does nothing early, and only answers
/// that the trigger will come.
class CInstOperator : public CInst {
public:
    using CInst::CInst;

protected:
    void L2R_Trigger(int id, int in) override
    {
        if (!IsCatchingUp() && m_trigger.Enter(id))
            TriggerOutputs(id);
    }
    bool R2L_HasPendingTrigger(int id, int out) override { return HasReadEarly(); }

private:
    OncePerId m_trigger;
};

/// From the first pull until that is answered. Many ways may lead from there to one operator, and twice as many to the
/// operator before it, so each computes its value once and then repeats it.
class Inquiry {
public:
    Inquiry() { s_number += s_depth++ == 0; }
    ~Inquiry() { --s_depth; }
    Inquiry(const Inquiry&) = delete;
    static uint64_t GetNumber() { return s_number; }

private:
    static inline int s_depth = 0;
    static inline uint64_t s_number = 0;
};

template <class T>
class CInstOperatorOf : public CInstHolder<T, CInstOperator> {
public:
    using CInstHolder<T, CInstOperator>::CInstHolder;

protected:
    /// Sets m_value.
    virtual void Compute(const ValueRequest& request) = 0;

private:
    void Update(const ValueRequest& request) override
    {
        const Inquiry inquiry;
        const std::pair question(Inquiry::GetNumber(), request.reference);
        if (m_answered == question)
            return;
        Compute(request);
        m_answered = question; // not before: in a loop it asks itself
    }

    std::pair<uint64_t, CInstReference*> m_answered;
};

/// For costlier functions: computes its value once for each change, and not for each pull.
template <class T>
class CInstCachedOperator : public CInstComputedHolder<T> {
public:
    using CInstComputedHolder<T>::CInstComputedHolder;

private:
    void L2R_Trigger(int id, int in) override
    {
        if (!this->IsCatchingUp() && m_trigger.Enter(id))
            CInstComputedHolder<T>::L2R_Trigger(id, in);
        else
            this->Forget(); // another of its inputs has changed
    }
    bool R2L_HasPendingTrigger(int id, int out) override { return this->HasReadEarly(); }

    OncePerId m_trigger;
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

/// A component of this name whose output is this expression of its inputs.
#define OPERATOR(Class, Result, operands, expression)                                                                  \
    OPERATOR_CLASS(Class, CInstOperatorOf<Result>, Result, operands, expression, Compute(const ValueRequest& request), \
                   request)
#define CACHED_OPERATOR(Class, Result, operands, expression)                                                           \
    OPERATOR_CLASS(Class, CInstCachedOperator<Result>, Result, operands, expression, Compute(int id), {id})
