#include "app/editor_frame.h"

#include "app/export/export_dialogs.h"
#include "app/handbook.h"
#include "app/logo.h"
#include "app/menus.h"
#include "app/saving.h"
#include "components/factory.h"
#include "editor/window/editor_commands.h"
#include "editor/window/look.h"
#include "engine/devices/devices.h"
#include "model/inst_ref.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/recent_files.h"
#include "platform/text/text.h"
#include "platform/widgets/dialogs.h"

using namespace std::chrono_literals;

namespace {

/// The devices are first looked for when the window is already there.
constexpr auto kStatusPeriod = 500ms;

constexpr char kAbout[] = "Velomander " VELOMANDER_VERSION "\n\n"
                          "Instruments, effects and small tools, built by linking components and compiled to machine "
                          "code while they play.";

} // namespace

EditorFrame::EditorFrame(std::unique_ptr<EditorDocument> document)
    : DocumentHolder{std::move(document)}, EditorWnd(m_document->Modifier())
{
    GetWindow().SetIcon(MakeIcon());
    GetWindow().SetMenus(MakeMenus());
    if (const Size room = GetWindow().GetLargestSize(); Application::HasDisplay())
        GetWindow().SetSize({std::min(kFirstSize.width, room.width), std::min(kFirstSize.height, room.height)});
    OnActed();
    m_statusTimer.Start(kStatusPeriod);
}

void EditorFrame::ShowStatus()
{
    if (FollowDevices(Synth()))
        Modifier().Devices().FollowPorts();
    OnActed();
}

void EditorFrame::OnActed()
{
    m_document->FollowEdits();
    GetWindow().SetTitle(m_document->GetName() + (m_document->IsModified() ? "*" : "") + " - Velomander");
    SetSoundStatus(Synth().IsAtRest() ? "At rest: File > Start"
                                      : DescribeSound(Synth(), Modifier().Devices().IsNeeded()));
}

// The menus

Commands EditorFrame::MakeFileCommands()
{
    const auto startAnew = [this] {
        if (MayDiscard())
            Replace(std::make_unique<EditorDocument>());
    };
    const auto openExample = [this] {
        Open(ChooseFile(&GetWindow(), {.title = "Open an Example",
                                       .filter = "Schematics|*.vlm||",
                                       .folder = JoinPath(GetPathFolder(GetPluginFolder()), "examples"),
                                       .extension = "vlm"}),
             Opening::Copy);
    };
    const auto exportBy = [this](auto dialog, auto isFit) {
        return [this, dialog, isFit] {
            enum { kWhole, kPart, kCancel };
            CInstCustom& whole = Synth().Root();
            CInstCustom& part = TargetModule(*this); // perhaps only because it was looked into
            const std::string name = part.GetLabel().empty() ? "this module" : part.GetLabel();
            const int answer = &part == &whole || !std::invoke(isFit, part)
                                   ? kWhole
                                   : Ask(&GetWindow(), {.text = "Export everything, or only " + name + "?",
                                                        .answers = {"Everything", "Only the Module", "Cancel"}});
            if (answer == kCancel)
                return;
            CInstCustom& module = answer == kPart ? part : whole;
            ModuleHeader header = m_document->GetHeaderFor(module);
            if (header.title.empty())
                header.title = m_document->GetName();
            dialog(GetWindow(), module, header);
        };
    };
    const auto hasPanel = [](const CInstCustom& module) { return module.Panels().GetGui(PanelKind::Front) != nullptr; };
    Commands commands{
        {"&New", "Ctrl+N", startAnew},
        {"&Open...", "Ctrl+O", [this] { Open(ChoosePath(FileChoice::Open)); }},
        Command{"Open an E&xample...", "", openExample}.With("As a copy, to look into and to take parts from."),
        {"&Save", "Ctrl+S", [this] { Save(); }},
        {"Save &As...", "Ctrl+Shift+S", [this] { SaveAs(ChoosePath(FileChoice::Save)); }},
        {},
        Command{"Export as &Program...", "", exportBy(ExportAsProgram, hasPanel)}.With(
            "One file that starts as this instrument, with its panel."),
        Command{"Export as Plug-&in...", "", exportBy(ExportAsPlugin, &CInstCustom::HasOnlyAudioMidiPins)}.With(
            "A VST 2 plug-in for a studio."),
        {},
    };
    if (Synth().IsAtRest())
        commands.insert(commands.end(), {{"S&tart Sound, Code and Plug-ins", "", [this] { Wake(); }}, {}});
    for (int number = 1; const std::string& path : GetRecentFiles())
        commands.push_back(
            {Format("&%d  %s", number++, AsMenuText(GetPathFileName(path)).c_str()), "", [this, path] { Open(path); }});
    commands.insert(commands.end(), {{}, {"&Quit", "Ctrl+Q", [this] { GetWindow().AskToClose(); }}});
    return commands;
}

Commands EditorFrame::MakeHelpCommands()
{
    const auto readFrom = [this](const char* heading) {
        return [this, heading] {
            if (!m_handbook)
                m_handbook.emplace(GetWindow(), TextLook{look::kFont, look::kText, look::kPane}, GetHandbook());
            m_handbook->ShowFrom(heading);
        };
    };
    const auto tellAbout = [this] {
        Ask(&GetWindow(), {.text = kAbout, .icon = Question::None, .caption = "About Velomander"});
    };
    return {
        {"&Handbook", "F1", readFrom("A first patch")},
        {"&Mouse and Keys", "", readFrom("Mouse and keys")},
        {"&Writing Code", "", readFrom("Writing code")},
        {"&About Velomander", "", tellAbout},
    };
}

std::vector<Menu> EditorFrame::MakeMenus()
{
    const auto menu = [this](const char* title, auto make) {
        return Menu{title, [this, make] { return ToMenuItems(std::invoke(make, *this), *this); }};
    };
    std::vector<Menu> menus{
        menu("&File", &EditorFrame::MakeFileCommands),
        menu("&Edit", MakeEditCommands),
        menu("&View", MakeViewCommands),
        menu("&Module", MakeModuleCommands),
    };
    std::ranges::move(MakeDeviceMenus([this] {
                          return std::vector{&Synth().Root(), &Modifier().Devices().Rack()};
                      }),
                      std::back_inserter(menus));
    menus.push_back(menu("&Help", &EditorFrame::MakeHelpCommands));
    return menus;
}

Commands EditorFrame::GetKeyCommands()
{
    Commands all = EditorWnd::GetKeyCommands();
    std::ranges::move(MakeFileCommands(), std::back_inserter(all));
    std::ranges::move(MakeHelpCommands(), std::back_inserter(all));
    return all;
}

// The document

bool EditorFrame::CanClose()
{
    EndGestures();
    return MayDiscard();
}

bool EditorFrame::MayDiscard()
{
    if (m_document->IsModified() && !::MayDiscard(GetWindow(), m_document->GetName(), [this] { return Save(); }))
        return false;
    m_document->DiscardEdits();
    return true;
}

void EditorFrame::Replace(std::unique_ptr<EditorDocument> document)
{
    Attach(document->Modifier());
    m_document = std::move(document);
    StartDocument();
    TakeDevices(Synth());
}

void EditorFrame::StartDocument()
{
    const bool isRecovered = m_document->IsModified();
    StartModule(Synth());
    if (!isRecovered)
        Modifier().MarkSaved();
    OnActed();

    enum { kStart };
    const std::string name = m_document->GetName();
    if (Synth().IsAtRest() && Ask(&GetWindow(), {.text = "Velomander ended unexpectedly while " + name +
                                                         " was open. Its sound, code and plug-ins are at rest now, in "
                                                         "case they were the cause. Start them?",
                                                 .answers = {"Start", "Not Yet"}}) == kStart)
        Wake();
}

void EditorFrame::Wake()
{
    const IndexPath shown = CInstRef(&Module()).GetIndexPath(CInstRef(&Synth().Root()));
    TryWithFile(m_document->GetName(), [this] { Replace(m_document->Wake()); });
    if (CInstRef module; module.SetFromIndexPath(CInstRef(&Synth().Root()), shown))
        Show(*module.Get()->AsModule());
}

bool EditorFrame::OfferRecovery()
{
    enum { kRecover, kDiscard };
    bool isRecovered = false;
    const auto offer = [&](Recovery& left) {
        const std::string path = left.GetPathOfCopy();
        ModuleHeader header; // none if the copy is damaged, which can still be discarded
        TryWithFile(path, [&] { header = ReadModuleHeader(ReadFile(path)); });
        const std::string name = EditorDocument::NameOf(left.GetFile().path, header);
        const int answer = Ask(&GetWindow(), {.text = "Velomander ended before the changes to " + name +
                                                      " were saved.\nRecover them as of " + left.GetTimeOfCopy() + "?",
                                              .answers = {"Recover", "Discard", "Later"}});
        if (answer == kDiscard)
            left.DropCopy();
        if (answer != kRecover)
            return;
        Replace(EditorDocument::Recover(std::move(left)));
        isRecovered = true;
    };
    for (Recovery& left : Recovery::FindLeft())
        if (left.HasCopy() && !isRecovered)
            TryWithFile(left.GetPathOfCopy(), [&] { offer(left); });
    return isRecovered;
}

void EditorFrame::Open(std::optional<std::string> path, Opening opening)
{
    if (path && MayDiscard())
        TryWithFile(*path, [&] {
            Replace(EditorDocument::Open(*path, ReadFile(*path), opening));
            if (opening == Opening::Itself)
                AddRecentFile(*path);
        });
}

bool EditorFrame::Save()
{
    const DocumentFile& file = m_document->GetFile();
    const Replacing answer = file.path.empty() ? Replacing::Otherwise : MayReplace(GetWindow(), file, "Save As...");
    return answer != Replacing::No && SaveAs(answer == Replacing::Yes ? file.path : ChoosePath(FileChoice::Save));
}

bool EditorFrame::SaveAs(std::optional<std::string> path)
{
    return path && TryWithFile(*path, [&] {
               m_document->SaveAs(*path);
               AddRecentFile(*path);
           });
}

std::optional<std::string> EditorFrame::ChoosePath(FileChoice::Purpose purpose)
{
    const bool toSave = purpose == FileChoice::Save;
    const std::string& path = m_document->GetFile().path;
    return ChooseFile(&GetWindow(), {.purpose = purpose,
                                     .title = toSave ? "Save As" : "Open",
                                     .filter = "Schematics|*.vlm|All files|*.*||",
                                     .folder = path.empty() ? GetHomeFolder() : GetPathFolder(path),
                                     .name = toSave ? m_document->GetName() + ".vlm" : "",
                                     .extension = "vlm"});
}
