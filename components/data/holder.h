/// The bases of components whose output is one value, of whatever type.
#pragma once

#include "components/data/value_record.h"
#include "model/synth.h"

/// What a pull comes with.
struct ValueRequest {
    int id;
    int out = 0;
    CInstReference* reference = nullptr;
};

/// Answers the pulls for a T with m_value.
template <class T, class Base = CInst>
class CInstHolder : public Base {
public:
    using Base::Base;

protected:
    /// Before each answer, for classes that compute the value when it is pulled.
    virtual void Update(const ValueRequest& request) {}

    float R2L_GetFloat(int id, int out) override { return Copy<float>({id, out}); }
    int R2L_GetInt(int id, int out) override { return Copy<int>({id, out}); }
    bool R2L_GetBoolean(int id, int out) override { return Copy<bool>({id, out}); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override
    {
        return Copy<std::string>({id, out, reference});
    }
    const FloatArray* R2L_GetFloatArray(int id, int out) override { return Answer<FloatArray>({id, out}); }
    const IntArray* R2L_GetIntArray(int id, int out) override { return Answer<IntArray>({id, out}); }
    const StringArray* R2L_GetStringArray(int id, int out) override { return Answer<StringArray>({id, out}); }

    T m_value{};

private:
    template <class Wanted>
    const Wanted* Answer(const ValueRequest& request)
    {
        if constexpr (std::is_same_v<Wanted, T>) {
            Update(request);
            return &m_value;
        }
        return nullptr;
    }

    template <class Wanted>
    Wanted Copy(const ValueRequest& request)
    {
        const Wanted* answer = Answer<Wanted>(request);
        return answer ? *answer : Wanted();
    }
};

/// Its value is its record.
template <class T, int kVersionWithValue = 0>
class CInstRecordedHolder : public CInstHolder<T> {
public:
    using CInstHolder<T>::CInstHolder;
    bool KeepsWhenUnlinked() const override { return true; }

protected:
    /// Computes the value after loading, where the record is too old to hold it.
    virtual void Recover() {}

    void Refresh() override
    {
        if (std::exchange(m_isMissing, false))
            Recover();
    }

private:
    void SaveExtra(ArchiveWriter& archive) override { m_record.Store(archive, this->m_value); }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        m_isMissing = version < kVersionWithValue;
        if (!m_isMissing)
            m_record.Restore(archive, this->m_value);
    }

    ValueRecord<T> m_record;
    bool m_isMissing = false;
};

/// Computes its value when a trigger comes, and keeps it for the pulls that follow. The record doesn't hold it, so the
/// first pull computes it if no trigger has done so.
template <class T>
class CInstComputedHolder : public CInstHolder<T> {
public:
    using CInstHolder<T>::CInstHolder;

protected:
    /// Sets m_value.
    virtual void Compute(int id) = 0;

    void Recompute(int id)
    {
        m_isComputed = !this->GetSynth().IsLoading(); // until all is there, nothing is final
        Compute(id);
    }
    void Forget() { m_isComputed = false; }
    void OnInputLinksChanged(int in) override { Forget(); }

    void L2R_Trigger(int id, int in) override
    {
        Recompute(id);
        this->Out(0).SendTrigger(id);
    }

private:
    void Update(const ValueRequest& request) override
    {
        if (!m_isComputed)
            Recompute(request.id);
    }

    bool m_isComputed = false;
};
