#include "app/editor_document.h"

#include "components/factory.h"
#include "editor/player_wnd.h"
#include "model/panel/module_gui.h"
#include "model/wiring/journey.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace {

/// Answers whether a program has ended while it had the file open, and forgets it.
bool TakeCrashOf(const std::string& path)
{
    bool hasEnded = false;
    for (Recovery& left : Recovery::FindLeft())
        if (left.GetFile().path == GetFullPath(path)) {
            hasEnded = true;
            if (!left.HasCopy())
                left.Remove();
        }
    return hasEnded;
}

} // namespace

EditorDocument::EditorDocument() : EditorDocument({{}, std::make_unique<CSynth>(GetComponentFactory())}, "") {}

EditorDocument::EditorDocument(LoadedModule loaded, const std::string& path)
    : EditorDocument(std::move(loaded), DocumentFile::At(path), Recovery::Start(DocumentFile::At(path)))
{
    if (std::string& title = m_loaded.header.title; path.empty() && !title.empty())
        title = "Copy of " + title; // or what it becomes would be exported under the name of the original
}

EditorDocument::EditorDocument(LoadedModule loaded, DocumentFile file, Recovery recovery)
    : m_loaded(std::move(loaded)), m_file(std::move(file)), m_recovery(std::move(recovery))
{
    m_loaded.header.exported = false; // or saving would leave out what an export does without
    m_modifier.MarkSaved();
}

EditorDocument::~EditorDocument()
{
    if (m_loaded.synth->IsAtRest() || m_recovery.HasCopy())
        return;
    m_recovery.Remove();
    TakeCrashOf(m_file.path); // the next time it opens running
}

std::unique_ptr<EditorDocument> EditorDocument::Open(const std::string& path, ByteSpan file, Opening opening)
{
    if (opening == Opening::Copy)
        return std::make_unique<EditorDocument>(ReadModuleFile(file, GetComponentFactory(), {.path = path}), "");

    const CSynth::Role role = TakeCrashOf(path) ? CSynth::Role::AtRest : CSynth::Role::Editor;
    const DocumentFile known = DocumentFile::At(path);
    Recovery recovery = Recovery::Start(known); // first, since loading may be what ends the program
    try {
        LoadedModule loaded = ReadModuleFile(file, GetComponentFactory(), {.path = path, .role = role});
        return std::unique_ptr<EditorDocument>(new EditorDocument(std::move(loaded), known, std::move(recovery)));
    } catch (const ArchiveError&) {
        recovery.Remove();
        throw;
    }
}

std::unique_ptr<EditorDocument> EditorDocument::Recover(Recovery left)
{
    const DocumentFile file = left.GetFile();
    LoadedModule loaded = ReadModuleFile(ReadFile(left.GetPathOfCopy()), GetComponentFactory(),
                                         {.path = file.path, .role = CSynth::Role::AtRest});
    std::unique_ptr<EditorDocument> document(new EditorDocument(std::move(loaded), file, std::move(left)));
    document->m_modifier.OnChangedWithoutUndo();
    return document;
}

std::unique_ptr<EditorDocument> EditorDocument::Wake()
{
    CInstCustom& root = m_loaded.synth->Root();
    LoadedModule loaded =
        ReadModuleFile(MakePlainFile(ReadOut(root, GetHeaderFor(root))), GetComponentFactory(), {.path = m_file.path});
    std::unique_ptr<EditorDocument> awake(new EditorDocument(std::move(loaded), m_file, std::move(m_recovery)));
    if (IsModified())
        awake->m_modifier.OnChangedWithoutUndo();
    return awake;
}

std::string EditorDocument::NameOf(const std::string& path, const ModuleHeader& header)
{
    const std::string name = GetPathStem(path);
    return !name.empty() ? name : !header.title.empty() ? header.title : "Untitled";
}

ModuleHeader EditorDocument::GetHeaderFor(const CInstCustom& module) const
{
    ModuleHeader header = module.GetParent() ? ModuleHeader{.title = module.GetLabel()} : m_loaded.header;
    const CInstModStart* gui = module.Panels().GetGui(PanelKind::Front);
    header.panelSize = gui ? Enclosing(gui->GetArea().Scaled(kNaturalZoom)).GetSize() : Size{};
    return header;
}

void EditorDocument::SaveAs(const std::string& path)
{
    CInstCustom& root = m_loaded.synth->Root();
    ModuleHeader header = GetHeaderFor(root);
    if (path != m_file.path) // from now on it goes by the name of its file
        header.title.clear();
    WriteFile(path, SaveModuleFile(root, header));
    m_loaded.header.title = header.title;
    m_file = DocumentFile::At(path);
    m_loaded.synth->SetFilePath(path);
    m_modifier.MarkSaved();
    m_recovery.SetFile(m_file);
    DiscardEdits();
}

void EditorDocument::FollowEdits()
{
    constexpr double kPause = 2; // seconds
    const int edits = m_loaded.synth->GetEditCount();
    if (edits == m_editsKept || SecondsSince(m_lastCopy) < kPause || m_recovery.IsWriting() || Journey::IsAnyOnStack())
        return;
    m_editsKept = edits;
    if (!IsModified() && !m_modifier.IsHandAtWork())
        return m_recovery.DropCopy();
    m_lastCopy = Clock::now();
    CInstCustom& root = m_loaded.synth->Root();
    try {
        m_recovery.Keep(ReadOut(root, GetHeaderFor(root)));
    } catch (const ArchiveError&) { // saving will say so
    }
}

void EditorDocument::DiscardEdits()
{
    m_editsKept = m_loaded.synth->GetEditCount();
    m_recovery.DropCopy();
}
