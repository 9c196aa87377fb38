#pragma once

#include "components/data/values.h"
#include "model/file/record_context.h"

/// How a component's value goes into its record.
template <class T>
struct ValueRecord {
    void Store(ArchiveWriter& archive, const T& value) { ::Store(archive, value); }
    void Restore(ArchiveReader& archive, T& value) { ::Restore(archive, value); }
};

/// Undo takes the records several times for every edit. They share one copy of an array for as long as that is true.
template <IsArray Array>
class ValueRecord<Array> {
public:
    void Store(ArchiveWriter& archive, const Array& array)
    {
        if (IsFor(RecordContext::Purpose::Undo, archive)) {
            if (!m_copy || !IsAlike(*m_copy, array))
                m_copy = std::make_shared<const Array>(array);
            if (TryToAttach(archive, {m_copy, BytesOfElements(*m_copy)}))
                return;
        }
        ::Store(archive, array);
    }

    void Restore(ArchiveReader& archive, Array& array)
    {
        if ((m_copy = TryToReadAttached<Array>(archive)))
            array = *m_copy;
        else
            ::Restore(archive, array);
    }

private:
    static bool IsAlike(const Array& one, const Array& other)
    {
        if constexpr (std::is_same_v<Array, FloatArray>) // by their bits, for a NaN isn't equal to itself
            return AsText(BytesOfElements(one)) == AsText(BytesOfElements(other));
        else
            return one == other;
    }

    std::shared_ptr<const Array> m_copy;
};
