#include "app/editor_document.h"

#include "components/factory.h"
#include "editor/player_wnd.h"
#include "model/panel/module_gui.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

EditorDocument::EditorDocument() : EditorDocument({{}, std::make_unique<CSynth>(GetComponentFactory())}, {}) {}

EditorDocument::EditorDocument(LoadedModule loaded, std::string path)
    : m_loaded(std::move(loaded)), m_path(std::move(path))
{
    m_loaded.header.exported = false; // or saving would leave out what an export does without
    if (std::string& title = m_loaded.header.title; m_path.empty() && !title.empty())
        title = "Copy of " + title; // or what it becomes would be exported under the name of the original
    m_modifier.MarkSaved();
}

std::string EditorDocument::GetName() const
{
    const std::string name = GetPathStem(m_path);
    return !name.empty() ? name : !m_loaded.header.title.empty() ? m_loaded.header.title : "Untitled";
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
    if (path != m_path) // from now on it goes by the name of its file
        header.title.clear();
    WriteFile(path, SaveModuleFile(root, header));
    m_loaded.header.title = header.title;
    m_path = path;
    m_loaded.synth->SetFilePath(path);
    m_modifier.MarkSaved();
}
