#pragma once

#include "model/interface/body.h"

class ArchiveReader;
class ArchiveWriter;

/// A component's life: it is built, enters its module, reads its record, and may leave and return with undo.
///
/// The module makes these calls in pairs, and never from a constructor or destructor: what Register sets up,
/// Unregister has taken down before the component is destroyed.
class InstLife : public InstBody {
public:
    /// It was put into its module, or taken out.
    virtual void OnEnterModule() {}
    virtual void OnLeaveModule() {}

    /// It became part of a live schematic, or stops being so, by itself or with a module around it.
    /// This is the time to join and leave the engine's lists, and to start and stop timers.
    virtual void Register() {}
    virtual void Unregister() {}

    /// The whole record; it begins with the kind, which the loader has already read. Both throw ArchiveError.
    virtual void SaveBin(ArchiveWriter& archive) = 0;
    virtual void LoadBin(ArchiveReader& archive, int version) = 0;
    /// The class's own part of the record. So that no trigger of a load changes what it holds, see RecordHolds.
    virtual void SaveExtra(ArchiveWriter& archive) {}
    virtual void LoadExtra(ArchiveReader& archive, int version) {}
    /// It is a copy that has just read its original's record, and has none of its links.
    virtual void OnPasted() {}

    /// Reads the inputs again and sends what follows from them. A component that was made by a load is refreshed once
    /// all of the schematic is there.
    virtual void Refresh() {}
    /// After an edit or its undo, which may have changed what a component depends on in any module: a parser's rules,
    /// or the module that a reference stands for.
    virtual void OnModuleLoaded() {}
    virtual void OnSampleRateChange() {}

    virtual void OnInputLinksChanged(int in) {}
    virtual void OnOutputLinksChanged(int out) {}
};
