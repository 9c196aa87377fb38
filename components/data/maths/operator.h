#pragma once

#include "model/inst.h"

/// The bases of components that hold nothing: they pass each trigger on, and reckon when they are pulled.

class CInstOperator : public CInst {
public:
    using CInst::CInst;

protected:
    void L2R_Trigger(int id, int in) override
    {
        if (m_trigger.Enter(id))
            Out(0).SendTrigger(id);
    }

    template <class T>
    T Pull(int in, int id) const
    {
        if constexpr (std::is_same_v<T, float>)
            return In(in).GetFloat(id);
        else if constexpr (std::is_same_v<T, int>)
            return In(in).GetInt(id);
        else
            return In(in).GetBoolean(id);
    }

private:
    OncePerId m_trigger;
};

/// Its output is a function of its inputs, which are taken in order. Its output's type picks the pull that is used.
template <auto Function>
class CInstFunction : public CInstOperator {
public:
    using CInstOperator::CInstOperator;

private:
    float R2L_GetFloat(int id, int out) override { return Answer<float>(id); }
    int R2L_GetInt(int id, int out) override { return Answer<int>(id); }
    bool R2L_GetBoolean(int id, int out) override { return Answer<bool>(id); }

    template <class Wanted>
    Wanted Answer(int id) const
    {
        if constexpr (std::is_same_v<Wanted, decltype(Apply(Function, id))>)
            return Apply(Function, id);
        return {};
    }

    template <class Result, class Operand>
    Result Apply(Result (*function)(Operand), int id) const
    {
        return function(Pull<Operand>(0, id));
    }

    template <class Result, class Operand>
    Result Apply(Result (*function)(Operand, Operand), int id) const
    {
        const Operand first = Pull<Operand>(0, id);
        return function(first, Pull<Operand>(1, id));
    }
};
