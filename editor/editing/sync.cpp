#include "editor/editing/sync.h"

#include "editor/editing/refusal.h"
#include "model/inst_ref.h"
#include "model/synth.h"

#include <set>

namespace {

bool IsAlike(CInstCustom& one, CInstCustom& other)
{
    const auto isSameInst = [](const auto& a, const auto& b) {
        return a->GetKind() == b->GetKind() && (!a->AsModule() || IsAlike(*a->AsModule(), *b->AsModule()));
    };
    const auto ends = [](const CLink* link) {
        return std::array{link->Start().GetOwner().GetIndexInParent(), link->Start().GetIndex(),
                          link->End().GetOwner().GetIndexInParent(), link->End().GetIndex()};
    };
    return std::ranges::equal(one.Insts(), other.Insts(), isSameInst) &&
           std::ranges::equal(one.Contents().Links(), other.Contents().Links(), {}, ends, ends);
}

std::vector<CInstCustom*> CopiesOf(CInstCustom& module)
{
    std::vector<CInstCustom*> copies;
    if (module.GetSyncCount() < 2)
        return copies;
    module.GetSynth().Root().ForEachModule([&](CInstCustom& other) {
        if (&other == &module || other.GetSyncId() != module.GetSyncId() || other.Flags().syncSuspended)
            return;
        if (IsAlike(module, other))
            copies.push_back(&other);
        else
            other.SetSyncId(0);
    });
    return copies;
}

} // namespace

CInst& Twin::operator()(CInst& inst) const
{
    if (m_copy == m_original)
        return inst;
    if (&inst == m_original)
        return *m_copy;
    const IndexPath path = CInstRef(&inst).GetIndexPath(CInstRef(m_original));
    CInstRef found;
    if (path.empty() || !found.SetFromIndexPath(CInstRef(m_copy), path) || found.Get()->GetKind() != inst.GetKind())
        throw Refusal("A synchronised copy of this module has no such component.");
    return *found.Get();
}

CInstInput* Twin::operator()(const CInstInput& input) const
{
    return (*this)(input.GetOwner()).GetInput(input.GetIndex());
}

CInstOutput* Twin::operator()(const CInstOutput& output) const
{
    return (*this)(output.GetOwner()).GetOutput(output.GetIndex());
}

CLink& Twin::operator()(const CLink& link) const
{
    const LinkList links = m_original->Contents().Links(), copies = m_copy->Contents().Links();
    if (const size_t index = std::ranges::find(links, &link) - links.begin(); index < copies.size())
        return *copies[index];
    throw Refusal("A synchronised copy of this module has no such link.");
}

Selection Twin::operator()(const Selection& selection) const
{
    Selection here;
    for (CInst* inst : selection.insts)
        here.insts.push_back(&(*this)(*inst));
    for (const CLink* link : selection.links)
        here.links.push_back(&(*this)(*link));
    return here;
}

std::vector<Twin> FindTwins(CInstCustom& module)
{
    std::vector<CInstCustom*> found{&module};
    for (size_t i = 0; i < found.size(); ++i)
        for (CInstCustom* outer = found[i]; outer; outer = outer->GetParent())
            for (CInstCustom* copy : CopiesOf(*outer))
                if (CInstCustom* twin = Twin(*outer, *copy)(*found[i]).AsModule(); !std::ranges::count(found, twin))
                    found.push_back(twin);

    std::vector<Twin> twins;
    for (CInstCustom* twin : found | std::views::reverse)
        twins.emplace_back(module, *twin);
    return twins;
}

void KeepOutOfItself(CInstCustom& pasted)
{
    std::set<int> around;
    for (const CInstCustom* outer = pasted.GetParent(); outer; outer = outer->GetParent())
        if (outer->GetSyncId() != 0)
            around.insert(outer->GetSyncId());
    pasted.ForEachModule([&](CInstCustom& module) {
        bool holdsOneAround = false;
        module.ForEachModule([&](const CInstCustom& held) { holdsOneAround |= around.contains(held.GetSyncId()); });
        if (holdsOneAround)
            module.SetSyncId(0);
    });
}
