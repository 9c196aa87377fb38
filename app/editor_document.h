#pragma once

#include "app/recovery.h"
#include "editor/editing/schematic_modifier.h"
#include "platform/threads/clock.h"

/// A schematic that is being edited, and the file that it belongs to.
class EditorDocument {
public:
    /// An empty one.
    EditorDocument();
    /// Without a path it is an unsaved copy.
    EditorDocument(LoadedModule loaded, const std::string& path);
    ~EditorDocument();

    /// An example opens as a copy: the next build would write over what was saved in its place.
    enum class Opening { Itself, Copy };
    /// At rest, if a program has ended while it had the file open. Throws ArchiveError.
    static std::unique_ptr<EditorDocument> Open(const std::string& path, ByteSpan file, Opening opening);
    /// What wasn't saved then, also at rest. Throws ArchiveError and FileError.
    static std::unique_ptr<EditorDocument> Recover(Recovery left);
    /// The same document as this one, which is at rest and then done with, but running.
    std::unique_ptr<EditorDocument> Wake();

    CSchematicModifier& Modifier() { return m_modifier; }
    /// That of a file which has this module as its root.
    ModuleHeader GetHeaderFor(const CInstCustom& module) const;
    /// Its path is empty until the document has been saved.
    const DocumentFile& GetFile() const { return m_file; }
    std::string GetName() const { return NameOf(m_file.path, m_loaded.header); }
    static std::string NameOf(const std::string& path, const ModuleHeader& header);
    bool IsModified() const { return m_loaded.synth->IsModified(); }

    /// Throws ArchiveError and FileError, and leaves the old file as it was.
    void SaveAs(const std::string& path);

    /// Keeps a copy of what isn't saved. To be called between two events, and returns soon.
    void FollowEdits();
    /// The user wants no copy of what isn't saved.
    void DiscardEdits();

private:
    EditorDocument(LoadedModule loaded, DocumentFile file, Recovery recovery);

    LoadedModule m_loaded;
    DocumentFile m_file;
    Recovery m_recovery;
    CSchematicModifier m_modifier{*m_loaded.synth};
    int m_editsKept = 0;
    Clock::time_point m_lastCopy;
};
