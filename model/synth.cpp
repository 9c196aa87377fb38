#include "model/synth.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/editing/user_edit.h"
#include "model/module/module.h"
#include "model/references/reference.h"
#include "model/schematic_view.h"
#include "platform/drawing/region.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/window/window.h"

#include <bitset>

namespace {

constexpr Point kRootPosition{10, 10};

} // namespace

CSynth::CSynth(const ComponentFactory& factory, Role role)
    : m_factory(factory), m_role(role),
      m_root(std::make_unique<CInstCustom>(Placement{*this, nullptr, *GetSymbol(Kind::Module), kRootPosition}))
{
    m_root->SetLive(true);
}

CSynth::~CSynth()
{
    m_closing = true;
    m_view = nullptr;
    TellServices(&SynthService::OnClosing);
    m_root->SetLive(false);
    m_root.reset();
    // A service may lean on one that was made before it.
    while (!m_services.empty()) {
        const auto last = std::move(m_services.back());
        m_services.pop_back();
    }
}

void CSynth::TellServices(void (SynthService::*notice)())
{
    for (size_t i = 0; i < m_services.size(); ++i) // one may call another into being
        (*m_services[i].second.*notice)();
}

// Sound

void CSynth::SetSampleRate(int rate)
{
    m_sampleRate = rate;
    m_root->OnSampleRateChange();
}

void CSynth::Compile()
{
    m_owesCompile = m_loading;
    if (!m_loading && !m_closing)
        TellServices(&SynthService::OnCompile);
}

void CSynth::ResetVoices()
{
    TellServices(&SynthService::OnResetVoices);
    Compile();
}

void CSynth::AnnounceDeletion()
{
    TellServices(&SynthService::OnDeleting);
}

// Loading and saving

void CSynth::QueueAfterLoad(CInst& inst)
{
    const bool isLast = !m_afterLoadQueue.empty() && m_afterLoadQueue.back() == &inst; // it has just been made
    if (m_loading && !isLast)
        m_afterLoadQueue.emplace_back(&inst);
}

void CSynth::RunAfterLoadQueue()
{
    for (size_t i = 0; i < m_afterLoadQueue.size(); ++i) // a refresh may queue more
        if (CInst* inst = m_afterLoadQueue[i].Get())
            inst->Refresh();
    m_afterLoadQueue.clear();
}

void CSynth::FireAfterLoad()
{
    TellServices(&SynthService::OnLoaded);
}

std::string CSynth::GetSchematicFolder() const
{
    if (m_filePath.empty())
        return IsPlayer() ? GetPluginFolder() : GetInstallFolder();
    const std::string folder = GetPathFolder(m_filePath);
    return folder.empty() ? "." : folder;
}

int CSynth::NewInstanceId()
{
    // Loaded modules bring their ids with them, so a counter alone would hand those out again.
    std::bitset<1 << 16> taken;
    m_root->ForEachModule([&](CInstCustom& module) { taken.set(module.GetSyncId()); });
    for (int tries = 0; tries < CInstCustom::kLargestSyncId; ++tries) {
        m_lastInstanceId = m_lastInstanceId % CInstCustom::kLargestSyncId + 1;
        if (!taken[m_lastInstanceId])
            return m_lastInstanceId;
    }
    return 0;
}

// The window

CInstCustom& CSynth::GetCurrentModule() const
{
    return m_currentModule && m_currentModule->IsLive() ? *m_currentModule.Get() : *m_root;
}

void CSynth::SetCurrentModule(CInstCustom& module)
{
    GetCurrentModule().RecalcSize();
    m_currentModule = &module;
    if (&module == m_root.get())
        m_currentReference = nullptr;
}

void CSynth::OpenModule(CInstReference& reference)
{
    if (CInstCustom* module = reference.GetReferencedModule()) {
        SetCurrentModule(*module);
        m_currentReference = &reference;
    }
}

void CSynth::Redraw()
{
    if (SchematicView* view = ViewToRedraw())
        view->RedrawAll();
    if (const auto* dialog = FindService<OpenDialog>(); dialog && dialog->window && !m_busy)
        dialog->window->Invalidate();
}

void CSynth::Redraw(const CInst& inst)
{
    if (SchematicView* view = ViewToRedraw())
        view->RedrawInst(inst);
}

void CSynth::Redraw(const Rect& pixels)
{
    if (SchematicView* view = ViewToRedraw())
        view->RedrawRect(pixels);
}

void CSynth::RedrawRegion(const CInstCustom& module, const Region& region)
{
    constexpr float kSmoothedEdge = 2; // pixels that a shape touches beyond its area
    if (const auto pixels = m_view ? m_view->ToWindow(module, region.Bounds()) : std::nullopt)
        Redraw(Enclosing(pixels->Inflated(kSmoothedEdge)));
}
