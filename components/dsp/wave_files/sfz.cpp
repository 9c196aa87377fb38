#include "components/dsp/wave_files/sfz.h"

#include "platform/files/files.h"
#include "platform/files/parse_path.h"

namespace {

template <class Array>
const Array* Find(const SfzArrays::ByName<Array>& arrays, BusName name)
{
    const auto found = arrays.find(name);
    return found == arrays.end() ? nullptr : &found->second;
}

} // namespace

void CInstSFZ::L2R_Trigger(int id, int in)
{
    if (in != kLoad)
        return;
    m_result = Load(In(kPath).GetString(id));
    AnnounceOutputs();
}

CInstSFZ::Result CInstSFZ::Load(const std::string& path)
{
    m_arrays = {};
    if (!FileExists(path))
        return kBadFile;
    try {
        std::optional<SfzArrays> arrays = ParseSfz(AsText(ReadFile(path)), CParsePath(path).GetFolder());
        if (!arrays)
            return kParseFailed;
        m_arrays = std::move(*arrays);
        return kRead;
    } catch (const FileError&) {
        return kBadFile;
    }
}

void CInstSFZ::R2L_BusGetNames(int, StringArray& names, int)
{
    const auto add = [&](const auto& arrays) {
        for (const auto& [name, array] : arrays)
            names.push_back(name);
    };
    add(m_arrays.texts);
    add(m_arrays.integers);
    add(m_arrays.reals);
}

const StringArray* CInstSFZ::R2L_BusGetStringArray(BusName bus, int, int)
{
    return Find(m_arrays.texts, bus);
}

const IntArray* CInstSFZ::R2L_BusGetIntArray(BusName bus, int, int)
{
    return Find(m_arrays.integers, bus);
}

const FloatArray* CInstSFZ::R2L_BusGetFloatArray(BusName bus, int, int)
{
    return Find(m_arrays.reals, bus);
}
