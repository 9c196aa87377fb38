#include "components/dsp/wave_files/sfz.h"

#include "platform/files/files.h"
#include "platform/files/parse_path.h"

void CInstSFZ::L2R_Trigger(int id, int in)
{
    if (in != kLoad)
        return;
    m_result = Load(In(kPath).GetString(id));
    TriggerOutputsSeparately();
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

void CInstSFZ::R2L_GetChannel(int id, const std::string& name, OutputList& found, int)
{
    auto channel = std::ranges::find(m_channels, name, &std::pair<std::string, CInstOutput>::first);
    if (channel == m_channels.end()) {
        m_channels.emplace_back(std::piecewise_construct, std::tuple(name),
                                std::forward_as_tuple(*this, Pin{ConnectorType::Template}));
        channel = std::prev(m_channels.end());
        channel->second.SetIndex(OutputCount() + m_channels.size() - 1);
    }
    found.push_back(&channel->second);
}

template <class Array>
const Array* CInstSFZ::Find(const SfzArrays::ByName<Array>& arrays, int out) const
{
    if (out < OutputCount())
        return nullptr;
    const auto found = arrays.find(m_channels[out - OutputCount()].first);
    return found == arrays.end() ? nullptr : &found->second;
}

const StringArray* CInstSFZ::R2L_GetStringArray(int, int out)
{
    return Find(m_arrays.texts, out);
}

const IntArray* CInstSFZ::R2L_GetIntArray(int, int out)
{
    return Find(m_arrays.integers, out);
}

const FloatArray* CInstSFZ::R2L_GetFloatArray(int, int out)
{
    return Find(m_arrays.reals, out);
}
