#pragma once

#include "editor/editing/schematic_modifier.h"
#include "model/file/module_file.h"

/// A schematic that is being edited, and the file that it belongs to.
class EditorDocument {
public:
    /// An empty one.
    EditorDocument();
    /// Without a path it is an unsaved copy.
    EditorDocument(LoadedModule loaded, std::string path);

    CSchematicModifier& Modifier() { return m_modifier; }
    /// That of a file which has this module as its root.
    ModuleHeader GetHeaderFor(const CInstCustom& module) const;
    /// Empty until it has been saved.
    const std::string& GetPath() const { return m_path; }
    std::string GetName() const;
    bool IsModified() const { return m_loaded.synth->IsModified(); }

    /// Throws ArchiveError and FileError, and leaves the old file as it was.
    void SaveAs(const std::string& path);

private:
    LoadedModule m_loaded;
    std::string m_path;
    CSchematicModifier m_modifier{*m_loaded.synth};
};
