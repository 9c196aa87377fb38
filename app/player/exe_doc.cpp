#include "app/player/exe_doc.h"

#include "app/saving.h"
#include "components/factory.h"
#include "editor/undo/action.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace {

constexpr Size kDefaultPanelSize{200, 100};

} // namespace

CEXEDoc::CEXEDoc(Source source) : m_source(std::move(source))
{
    if (m_source.file)
        m_header = ReadModuleHeader(*m_source.file);
}

std::string CEXEDoc::GetTitle() const
{
    if (!m_header.title.empty())
        return m_header.title;
    const std::string name = GetPathStem(m_source.path);
    return name.empty() ? "Velomander" : name;
}

Size CEXEDoc::GetPanelSize() const
{
    const auto [width, height] = m_header.panelSize;
    return {width > 0 ? width : kDefaultPanelSize.width, height > 0 ? height : kDefaultPanelSize.height};
}

CSynth& CEXEDoc::LoadModule(CSerializeProgress::Report report)
{
    if (const auto file = std::exchange(m_source.file, std::nullopt))
        m_synth = ReadModuleFile(*file, GetComponentFactory(), {m_source.path, std::move(report), CSynth::Role::Player})
                      .synth;
    else
        m_synth = std::make_unique<CSynth>(GetComponentFactory(), CSynth::Role::Player);
    return *m_synth;
}

void CEXEDoc::Start()
{
    StartModule(*m_synth);
    if (!m_source.path.empty())
        m_follower.emplace(m_asLoaded, m_synth->Root());
}

bool CEXEDoc::HasChanges() const
{
    if (m_asLoaded.empty())
        return false;
    CInstCustom& root = m_synth->Root();
    return m_synth->IsModified() || Action({}, root, ChangesSince(m_asLoaded, root)).IsMoreThanShown();
}

bool CEXEDoc::Save()
{
    return TryWithFile(m_source.path, [&] {
        WriteFile(m_source.path, SaveModuleFile(m_synth->Root(), m_header));
        m_file = DocumentFile::At(m_source.path);
    });
}
