#include "model/inst_ref.h"

#include "model/file/record_context.h"
#include "model/module/module.h"

#include <ranges>

namespace {

/// The index that a child will have when its module is loaded again. The automatic wirings count on behind the
/// children.
std::optional<int> IndexInFile(CInst& inst, bool isExport)
{
    CInstCustom* module = inst.GetParent();
    if (!module || IsLeftOut(inst, isExport))
        return {};
    const auto countSaved = [isExport](const auto& insts) {
        return std::ranges::count_if(insts, [&](const auto& sibling) { return !IsLeftOut(*sibling, isExport); });
    };
    if (module->Contents().Holds(inst))
        return countSaved(module->Insts() | std::views::take(inst.GetIndexInParent()));
    if (const std::optional<WiringPart> part = module->Panels().PartOf(inst))
        return countSaved(module->Insts()) + static_cast<int>(*part);
    return {};
}

/// A row of a properties panel has no index of its own: its components count as its owner's children.
CInst* Holder(const CInst& inst)
{
    CInstCustom* module = inst.GetParent();
    return module->GetRowOwner() ? module->GetRowOwner() : module;
}

CInstCustom* ModuleOrRow(CInst& inst)
{
    if (CInstCustom* module = inst.AsModule())
        return module;
    if (inst.PropIsShown() && !inst.PropGetDialog())
        inst.PropCreate();
    return inst.PropGetDialog();
}

CInst* ChildAt(CInst& inst, int index)
{
    const CInstCustom* module = ModuleOrRow(inst);
    if (!module || index < 0)
        return nullptr;
    const int part = index - std::ssize(module->Insts());
    if (part < 0)
        return module->Insts()[index].get();
    return part <= static_cast<int>(WiringPart::PropertiesOut) ? module->Panels().WiringInst(WiringPart{part})
                                                               : nullptr;
}

} // namespace

IndexPath ReadIndexPath(ArchiveReader& archive)
{
    IndexPath path(archive.ReadCount(sizeof(int32_t)));
    for (int& index : path)
        index = archive.ReadI32();
    return path;
}

CInstRef::CInstRef(CInst* inst) : m_inst(inst) {}

CInstRef CInstRef::GetParentRef() const
{
    return CInstRef(m_inst ? m_inst->GetParent() : nullptr);
}

std::string CInstRef::GetLabel() const
{
    return m_inst ? m_inst->GetLabel() : "";
}

int CInstRef::GetKindId() const
{
    return m_inst ? static_cast<int>(m_inst->GetKind()) : -1;
}

IndexPath CInstRef::GetIndexPath(const CInstRef& base, bool isExport) const
{
    IndexPath path;
    for (CInst* inst = Get();; inst = Holder(*inst)) {
        const std::optional<int> index = inst ? IndexInFile(*inst, isExport) : std::nullopt;
        if (!index)
            return {};
        path.push_back(*index);
        if (inst->GetParent() == base.Get())
            return path;
    }
}

bool CInstRef::SetFromIndexPath(const CInstRef& base, const IndexPath& path)
{
    CInst* inst = base.Get();
    for (const int index : path | std::views::reverse)
        inst = inst ? ChildAt(*inst, index) : nullptr;
    if (inst)
        m_inst = inst;
    return inst != nullptr;
}

void WriteIndexPath(ArchiveWriter& archive, const CInstRef& inst, const CInstRef& base)
{
    const IndexPath path = inst.GetIndexPath(base, IsFor(RecordContext::Purpose::Export, archive));
    archive.WriteI32(path.size());
    for (const int index : path)
        archive.WriteI32(index);
}
