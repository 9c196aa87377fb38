#pragma once

#include "platform/weak_ref.h"

#include <string>
#include <vector>

class ArchiveReader;
class ArchiveWriter;
class CInst;

/// The child indexes that lead from a module down to a component, the innermost first.
using IndexPath = std::vector<int>;

IndexPath ReadIndexPath(ArchiveReader& archive);

/// Refers to one component, or to none, and answers the path that names it in a file.
class CInstRef {
public:
    CInstRef() = default;
    explicit CInstRef(CInst* inst);

    CInst* Get() const { return m_inst.Get(); }
    CInstRef GetParentRef() const;
    std::string GetLabel() const;
    /// -1 for none.
    int GetKindId() const;

    /// Empty when the component isn't within the base, or is left out of the export that the path is for.
    IndexPath GetIndexPath(const CInstRef& base, bool isExport = false) const;
    /// False, and nothing changes, when the path leads nowhere.
    bool SetFromIndexPath(const CInstRef& base, const IndexPath& path);

private:
    WeakRef<CInst> m_inst;
};

/// The path that will lead to the component when the archive is read.
void WriteIndexPath(ArchiveWriter& archive, const CInstRef& inst, const CInstRef& base);
