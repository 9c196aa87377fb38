#include "components/dsp/memory/buffers.h"

void CInstMemCreate::L2R_Trigger(int id, int in)
{
    if (in == kCreate) {
        const int size = In(kSize).GetInt(NewTriggerId());
        if (size <= 0)
            Replace(nullptr, id);
        else if (std::unique_ptr<CMem> mem = CMem::TryToMake(size, ReadChannels(id)))
            Replace(std::move(mem), id);
    } else if (in == kDelete) {
        Replace(nullptr, id);
    } else if (in == kStereo) {
        if (const int channels = ReadChannels(id); GetMem())
            Replace(GetMem()->View(0, GetMem()->Size(), channels), id);
    }
}

void CInstMemCreate::LoadExtra(ArchiveReader& archive, int)
{
    Replace(LoadMem(archive, Counted::InBytes, ReadChannels(NewTriggerId())), NewTriggerId());
}

void ArrayToMem::Offer(int id, ByteSpan bytes)
{
    if (std::unique_ptr<CMem> mem = CMem::TryToCopy(bytes, CMem::kMono))
        Replace(std::move(mem), id);
}

void CInstFloatArrayToMem::L2R_Trigger(int id, int)
{
    if (In(0).GetType() == ConnectorType::FloatArray) {
        Offer(id, In(0).GetFloatArray(id));
    } else if (const IntArray* integers = In(0).GetIntArray(id)) {
        const FloatArray floats(integers->begin(), integers->end());
        Offer(id, &floats);
    }
}
