#include "model/module/module_resource.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/files/resources.h"

Bytes SaveModuleResource(CInstCustom& module)
{
    ArchiveWriter record, resource;
    module.SaveBin(record);
    resource.WriteU32(record.Written().size());
    resource.WriteU16(GetSchematicVersion());
    resource.WriteBytes(record.Written());
    return resource.Written();
}

void FillFromResource(CInstCustom& module, ModuleResource id)
{
    const ByteSpan bytes = Resource::Find(kModuleResourceType, static_cast<int>(id));
    if (bytes.empty())
        return;
    ArchiveReader resource(bytes);
    const uint32_t length = resource.ReadU32();
    const int version = resource.ReadU16();
    ArchiveReader record(resource.ReadBytes(length));
    record.ReadU16(); // the kind

    const auto loading = module.GetSynth().Loading(false); // it may be asked for in the middle of a file
    const Point at = module.GetPos();
    module.CInstCustom::LoadBin(record, version);
    module.SetPos(at);
    module.SetSyncId(0);
    module.ForEachModule([](CInstCustom& each) {
        for (size_t i = 0; i < each.Insts().size(); ++i) // one may add others
            each.Insts()[i]->Refresh();
    });
}

std::unique_ptr<CInstCustom> LoadModuleResource(ModuleResource id, CInst& owner)
{
    auto module = std::make_unique<CInstCustom>(Placement{owner.GetSynth(), nullptr, *GetSymbol(Kind::Module), {}});
    module->SetRowOwner(owner);
    FillFromResource(*module, id);
    return module;
}
