#include "model/inst_ref.h"

#include "model/module/module.h"
#include "platform/archive.h"

#include <ranges>

namespace {

/// The index that a child will have when its module is loaded again.
std::optional<int> IndexInFile(CInst& inst)
{
    CInstCustom* module = inst.GetParent();
    if (!module || !module->Contents().Holds(inst) || IsLeftOut(inst))
        return {};
    const auto before = module->Insts() | std::views::take(inst.GetIndexInParent());
    return std::ranges::count_if(before, [](const auto& sibling) { return !IsLeftOut(*sibling); });
}

CInst* ChildAt(CInst& inst, int index)
{
    const CInstCustom* module = inst.AsModule();
    return module && index >= 0 && index < std::ssize(module->Insts()) ? module->Insts()[index].get() : nullptr;
}

} // namespace

IndexPath ReadIndexPath(ArchiveReader& archive)
{
    IndexPath path(archive.ReadCount(sizeof(int32_t)));
    for (int& index : path)
        index = archive.ReadI32();
    return path;
}

void WriteIndexPath(ArchiveWriter& archive, const IndexPath& path)
{
    archive.WriteI32(path.size());
    for (const int index : path)
        archive.WriteI32(index);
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

IndexPath CInstRef::GetIndexPath(const CInstRef& base) const
{
    IndexPath path;
    for (CInst* inst = Get(); inst != base.Get(); inst = inst->GetParent()) {
        const std::optional<int> index = inst ? IndexInFile(*inst) : std::nullopt;
        if (!index)
            return {};
        path.push_back(*index);
    }
    return path;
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
