#pragma once

#include "app/document_file.h"
#include "editor/undo/background.h"
#include "model/file/module_file.h"

/// The application's one document: a module file, and once that is loaded, its schematic.
class CEXEDoc {
public:
    /// What a document is made from. Without a file, it is empty.
    struct Source {
        std::optional<Bytes> file;
        std::string path; ///< None for the file in the program's module block.
    };

    /// Reads no more than the header. Throws ArchiveError.
    explicit CEXEDoc(Source source);

    std::string GetTitle() const;
    /// In pixels at 100 %.
    Size GetPanelSize() const;
    bool StartsFullScreen() const { return m_header.fullScreen; }

    /// Builds the schematic. Throws ArchiveError.
    CSynth& LoadModule(CSerializeProgress::Report report = {});
    /// Once its window shows it.
    void Start();

    CSynth& GetSynth() const { return *m_synth; }

    /// Whether the user has turned a knob, or changed anything else that the file would hold. Without one there is
    /// nothing to save.
    bool HasChanges() const;
    bool Save();
    const DocumentFile& GetFile() const { return m_file; }

private:
    Source m_source;
    DocumentFile m_file = DocumentFile::At(m_source.path);
    ModuleHeader m_header;
    std::unique_ptr<CSynth> m_synth;
    Snapshot m_asLoaded;
    std::optional<BackgroundFollower> m_follower;
};
