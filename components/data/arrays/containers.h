/// Arrays of Floats, Ints and Strings that are filled and read entry by entry.
#pragma once

#include "components/data/holder.h"

/// Grows to take whatever index is set.
template <class T, int kVersionWithEntries>
class CInstArray : public CInstRecordedHolder<std::vector<T>, kVersionWithEntries> {
public:
    using CInstRecordedHolder<std::vector<T>, kVersionWithEntries>::CInstRecordedHolder;

private:
    enum Input { kValue, kIndex, kSet, kClear, kAssign };
    enum Output { kArray, kChanged, kSize };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kSet) {
            Set(id);
        } else if (in == kClear) {
            this->m_value.clear();
            this->TriggerOutputs(id, {kArray, kSize});
        } else if (in == kAssign) {
            this->m_value = Pull<const std::vector<T>&>(this->In(kAssign), this->NewTriggerId());
            this->TriggerOutputs(id, {kArray, kChanged, kSize});
        }
    }

    void Set(int id)
    {
        T value = Pull<T>(this->In(kValue), this->NewTriggerId());
        const int index = this->In(kIndex).GetInt(this->NewTriggerId());
        const bool grows = index >= std::ssize(this->m_value);
        if (index < 0 || (grows && !TryToResize(this->m_value, index + int64_t{1})))
            return;
        this->m_value[index] = std::move(value);
        if (grows)
            this->TriggerOutputs(id, {kArray, kChanged, kSize});
        else
            this->TriggerOutputs(id, {kArray, kChanged});
    }

    int R2L_GetInt(int id, int out) override { return out == kSize ? this->m_value.size() : 0; }
};

/// Reads one entry at a trigger. Beyond the array that is 0, or the empty text.
template <class T>
class CInstGetAt : public CInstRecordedHolder<T, 94> {
public:
    using CInstRecordedHolder<T, 94>::CInstRecordedHolder;

private:
    enum Input { kArray, kIndex, kGet };
    enum Output { kValue, kDone };

    void Fetch()
    {
        const auto& array = Pull<const std::vector<T>&>(this->In(kArray), this->NewTriggerId());
        const int index = this->In(kIndex).GetInt(this->NewTriggerId());
        this->m_value = HasIndex(array, index) ? array[index] : T();
    }

    void L2R_Trigger(int id, int in) override
    {
        if (in != kGet)
            return;
        Fetch();
        this->TriggerOutputs(id, {kValue, kDone});
    }

    void Recover() override { Fetch(); }
};

// clang-format off
struct CInstFloatArray2 : CInstArray<float, 77>       { using CInstArray::CInstArray; };
struct CInstIntArray    : CInstArray<int, 89>         { using CInstArray::CInstArray; };
struct CInstStringArray : CInstArray<std::string, 70> { using CInstArray::CInstArray; };

struct CInstFloatGetAt  : CInstGetAt<float>           { using CInstGetAt::CInstGetAt; };
struct CInstIntGetAt    : CInstGetAt<int>             { using CInstGetAt::CInstGetAt; };
struct CInstStringGetAt : CInstGetAt<std::string>     { using CInstGetAt::CInstGetAt; };
// clang-format on
