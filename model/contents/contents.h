#pragma once

#include "model/inst.h"

struct ContentsLook;

/// The schematic inside a module. It owns the links and the components, also those that are out of it and wait for
/// undo.
class CInstCustomContents {
public:
    /// As many as a module's record has room for.
    static constexpr int kMostInsts = 255;
    static constexpr int kMostLinks = 65'535;

    explicit CInstCustomContents(CInstCustom& owner);
    ~CInstCustomContents();

    /// In child order: a component's position here is its index in its parent.
    const std::vector<std::unique_ptr<CInst>>& Insts() const { return m_insts; }
    const std::vector<std::unique_ptr<CInst>>& RemovedInsts() const { return m_removed; }
    /// Those that are in the schematic.
    LinkList Links() const;
    bool Holds(const CInst& inst) const;

    /// Null, and the component is dropped, when the module is full.
    CInst* AddInst(std::unique_ptr<CInst> inst);
    /// Ends the component's links, and keeps it.
    void RemoveInst(CInst& inst);
    /// Puts it back, without links, or gives one that is here another place.
    void RestoreInst(CInst& inst, int index);
    /// Takes over components of one other module, but no ports. They stay alive, and keep the links between them.
    void Adopt(const InstList& insts);
    /// For good, whether it was removed before or not. Running code that names it is replaced first.
    void DeleteInst(CInst& inst);

    /// Tells neither end. Null when the module is full, or an end isn't on one of its components.
    CLink* AddLink(CInstOutput& start, CInstInput& end);
    /// For good, and tells both ends.
    void DeleteLink(CLink& link);
    /// Its record then lists these links last, in this order.
    void ListLast(const LinkList& links);

    void Draw(Graphics& graphics, float zoom, const ContentsLook& look);

    void SaveBin(ArchiveWriter& archive);
    void LoadBin(ArchiveReader& archive, int version);

private:
    void Insert(std::unique_ptr<CInst> inst, size_t index);
    void Renumber(size_t from);

    CInst* LoadInst(ArchiveReader& archive, int version, InstList& standIns,
                    std::vector<std::unique_ptr<CInst>>& refused);
    void LoadLink(ArchiveReader& archive, int version, const InstList& byPosition);

    CInstCustom& m_owner;
    std::vector<std::unique_ptr<CInst>> m_insts, m_removed;
    std::vector<std::unique_ptr<CInst>> m_deleted; ///< during an event, which may still be passing through them
    std::vector<std::unique_ptr<CLink>> m_links;   ///< last, so that they go before their ends
};

/// Whether it is a module that an export does without.
bool IsLeftOut(CInst& inst, bool isExport);
