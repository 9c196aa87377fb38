/*
 * Owns a module's components and links, and keeps each component's index equal to its place in the
 * list. A removed component is parked, not destroyed, so RestoreInst can bring back the same
 * object. DeleteInst goes through the same removal and then destroys it, but not while any link is
 * carrying.
 */
#include "model/contents/contents.h"

#include "model/module/module.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

// Null if the list doesn't own it. The rest keep their order, but those behind move up, so a list
// of components needs Renumber afterwards.
template <class T>
std::unique_ptr<T> TakeFrom(std::vector<std::unique_ptr<T>>& owners, const T& wanted)
{
    const auto found = std::ranges::find(owners, &wanted, &std::unique_ptr<T>::get);
    if (found == owners.end())
        return nullptr;
    auto taken = std::move(*found);
    owners.erase(found);
    return taken;
}

} // namespace

CInstCustomContents::CInstCustomContents(CInstCustom& owner) : m_owner(owner) {}

CInstCustomContents::~CInstCustomContents() = default;

bool CInstCustomContents::Holds(const CInst& inst) const
{
    // Needs no search, but relies on Renumber after every change to the list.
    const size_t index = inst.GetIndexInParent();
    return index < m_insts.size() && m_insts[index].get() == &inst;
}

void CInstCustomContents::Renumber(size_t from)
{
    for (size_t index = from; index < m_insts.size(); ++index)
        m_insts[index]->m_indexInParent = index;
}

void CInstCustomContents::Insert(std::unique_ptr<CInst> owned, size_t index)
{
    index = std::min(index, m_insts.size());
    CInst& inst = **m_insts.insert(m_insts.begin() + index, std::move(owned));
    // The index must be right before OnEnterModule runs, and the component goes live only after
    // that.
    Renumber(index);
    inst.OnEnterModule();
    inst.SetLive(m_owner.IsLive());
}

CInst* CInstCustomContents::AddInst(std::unique_ptr<CInst> inst)
{
    // A refused component is destroyed on return, since this call already owns it.
    if (!inst || m_insts.size() >= kMostInsts)
        return nullptr;
    CInst* added = inst.get();
    Insert(std::move(inst), m_insts.size());
    return added;
}

void CInstCustomContents::RemoveInst(CInst& inst)
{
    if (!Holds(inst))
        return;
    // It is stopped, unlinked and told while it still has its place. Parking keeps the reference
    // valid, and its old index is where the gap has to be renumbered from.
    inst.SetLive(false);
    inst.EndLinks();
    inst.OnLeaveModule();
    m_removed.push_back(TakeFrom(m_insts, inst));
    Renumber(inst.GetIndexInParent());
}

void CInstCustomContents::RestoreInst(CInst& inst, int index)
{
    if (!Holds(inst))
        return Insert(TakeFrom(m_removed, inst), index);
    if (inst.GetIndexInParent() != index) {
        auto moving = TakeFrom(m_insts, inst);
        // The index counts without the moved component: in A B C, moving A to 2 gives B C A.
        m_insts.insert(m_insts.begin() + index, std::move(moving));
        Renumber(0);
    }
}

// The list must not be empty, and all in it must come from one module. Their links aren't ended
// here, so those among them survive.
void CInstCustomContents::Adopt(const InstList& insts)
{
    CInstCustomContents& home = insts.front()->GetParent()->Contents();
    for (CInst* inst : insts) {
        inst->OnLeaveModule();
        auto moving = TakeFrom(home.m_insts, *inst);
        home.Renumber(inst->GetIndexInParent());
        // Set before Insert, whose OnEnterModule call should find the new parent.
        inst->m_parent = &m_owner;
        Insert(std::move(moving), m_insts.size());
    }

    // Waits until all have moved, as only then is it clear which links have both ends here.
    // Links() returns a separate list, so the loop may take from m_links.
    for (CLink* link : home.Links()) {
        const bool startsHere = Holds(link->Start().GetOwner()), endsHere = Holds(link->End().GetOwner());
        if (startsHere && endsHere)
            m_links.push_back(TakeFrom(home.m_links, *link));
        else if (startsHere || endsHere)
            home.DeleteLink(*link);
    }
}

void CInstCustomContents::DeleteInst(CInst& inst)
{
    // Does nothing for one that is already parked, so both kinds are found in m_removed below.
    RemoveInst(inst);
    m_owner.GetSynth().AnnounceDeletion();
    m_deleted.push_back(TakeFrom(m_removed, inst));
    // While a link carries a value, the component stays in m_deleted; a later deletion at a quiet
    // moment clears it.
    if (CLink::IsAnyCarrying())
        return;
    m_deleted.clear();
    std::erase_if(m_links, [](const auto& link) { return !link->IsAttached(); });
}

LinkList CInstCustomContents::Links() const
{
    LinkList attached;
    for (const auto& link : m_links)
        if (link->IsAttached())
            attached.push_back(link.get());
    return attached;
}

CLink* CInstCustomContents::AddLink(CInstOutput& start, CInstInput& end)
{
    // Detached links that haven't been swept yet count toward the limit too.
    if (m_links.size() >= kMostLinks || !Holds(start.GetOwner()) || !Holds(end.GetOwner()))
        return nullptr;
    return m_links.emplace_back(std::make_unique<CLink>(start, end)).get();
}

void CInstCustomContents::DeleteLink(CLink& link)
{
    if (const auto taken = TakeFrom(m_links, link))
        taken->Disconnect();
}

void CInstCustomContents::ListLast(const LinkList& links)
{
    // With links a b c d, asking for b and a gives c d b a. Links that aren't held here are
    // skipped.
    for (const CLink* link : links)
        if (auto taken = TakeFrom(m_links, *link))
            m_links.push_back(std::move(taken));
}
