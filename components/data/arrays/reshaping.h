/// Components that give an array of Floats another length or order.
#pragma once

#include "components/data/holder.h"

/// Computes when its array or a setting changes, and after a load.
template <class Settings>
class CInstReshaper : public CInstHolder<FloatArray> {
public:
    using CInstHolder::CInstHolder;

protected:
    static constexpr int kArray = 0;

    /// The settings with that of one input read anew.
    virtual Settings Read(Settings settings, int id, int in) = 0;
    /// None when there is nothing to send, unless there was before.
    virtual std::optional<FloatArray> Reshape(const FloatArray& array, const Settings& settings) = 0;

private:
    void L2R_Trigger(int id, int in) override
    {
        const Settings before = m_settings;
        for (int setting = 0; setting < InputCount(); ++setting)
            m_settings = Read(m_settings, id, setting);
        if (in == kArray || m_settings != before)
            Compute(id);
    }

    void Refresh() override { L2R_Trigger(NewTriggerId(), kArray); }

    void Compute(int id)
    {
        const FloatArray* array = In(kArray).GetFloatArray(id);
        std::optional<FloatArray> result = array ? Reshape(*array, m_settings) : std::nullopt;
        const bool isNews = result || !m_value.empty();
        m_value = std::move(result).value_or(FloatArray());
        if (isNews)
            Out(0).SendTrigger(id);
    }

    Settings m_settings;
};

struct Resampling {
    enum Interpolation { kNearest, kLinear, kCubic };

    int size = 1;
    int interpolation = kNearest;
    bool loops = false; ///< The array is one period, so its end leads to its beginning.

    bool operator==(const Resampling&) const = default;
};

class CInstFloatArrayResample : public CInstReshaper<Resampling> {
    using CInstReshaper::CInstReshaper;
    enum { kSize = 1, kInterpolation, kSmooth };

    Resampling Read(Resampling settings, int id, int in) override;
    std::optional<FloatArray> Reshape(const FloatArray& array, const Resampling& settings) override;
};

struct ArraySection {
    int count = 1;
    int first = 0;

    bool operator==(const ArraySection&) const = default;
};

class CInstFloatArraySection : public CInstReshaper<ArraySection> {
    using CInstReshaper::CInstReshaper;
    enum { kCount = 1, kFirst };

    ArraySection Read(ArraySection section, int id, int in) override;
    std::optional<FloatArray> Reshape(const FloatArray& array, const ArraySection& section) override;
};

/// Moves the entries to the right at a trigger. What falls off one end comes in at the other.
class CInstFloatArrayShift : public CInstComputedHolder<FloatArray> {
    using CInstComputedHolder::CInstComputedHolder;
    enum { kArray, kShift, kDoIt };

    void Compute(int id) override;
    void L2R_Trigger(int id, int in) override;
    void OnInputLinksChanged(int in) override {} // it shifts once for each trigger
};
