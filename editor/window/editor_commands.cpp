#include "editor/window/editor_commands.h"

#include "catalogue/connector_drawing.h"
#include "editor/editing/clipping.h"
#include "editor/editing/panel_places.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/panel/module_gui.h"
#include "model/properties/property_rows.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"
#include "platform/text/text.h"
#include "platform/window/clipboard.h"

namespace {

using Face = EditorWnd::Face;
const Command kDividingLine;

/// Nothing is selected where it can't be seen.
Selection Selected(EditorWnd& editor)
{
    return editor.GetFace() == Face::Schematic ? editor.Schematic().Selected().Get() : Selection{};
}

CInst* OnlyInst(EditorWnd& editor)
{
    const InstList insts = Selected(editor).insts;
    return insts.size() == 1 ? insts.front() : nullptr;
}

// The clipboard

void Copy(EditorWnd& editor)
{
    const InstList insts = Selected(editor).insts;
    const Bytes clipping = MakeClipping(insts);
    SetClipboard(kClippingType, clipping);
    editor.Copied() = {clipping, {insts.begin(), insts.end()}};
}

/// Those that the clipboard's components were copied from, if that was here and they are all still in.
InstList Originals(EditorWnd& editor)
{
    InstList originals;
    for (const auto& inst : editor.Copied().originals) {
        if (!inst || !inst->IsLive())
            return {};
        originals.push_back(inst.Get());
    }
    return GetClipboard(kClippingType) == editor.Copied().clipping ? originals : InstList{};
}

void Paste(EditorWnd& editor, std::optional<Point> aim, bool synchronised)
{
    CSchematicModifier& modifier = editor.Modifier();
    const Point at = editor.Schematic().GetPasteSpot(aim);
    editor.Schematic().ShowAll();
    editor.Schematic().Selected().Set(synchronised ? modifier.PasteSynchronised(editor.Module(), Originals(editor), at)
                                                   : modifier.Paste(editor.Module(), GetClipboard(kClippingType), at));
}

// Choices

std::shared_ptr<const Image> PictureOf(ConnectorType type)
{
    auto picture = std::make_shared<Image>(Size{18, 18});
    Graphics graphics(*picture);
    DrawConnectorSymbol(graphics, type, {0.5f, 0.5f, 16, 16});
    return picture;
}

/// The most used types come first, and the rest in a submenu.
std::vector<MenuItem> ListTypes(EditorWnd& editor)
{
    using enum ConnectorType;
    constexpr ConnectorType kUsual[] = {Template, Stream, Mono, Poly, Midi, Float, Int, Boolean, Trigger, String, View};
    const WeakRef inst(OnlyInst(editor));
    const Connector* connector = inst ? CSchematicModifier::FindChoosable(*inst.Get()) : nullptr;
    if (!connector)
        return {};
    const auto itemFor = [&](ConnectorType type) {
        const auto choose = [&editor, inst, type] {
            if (inst && inst->IsLive())
                editor.Act([&] { editor.Modifier().ChooseType(*inst.Get(), type); });
        };
        return MenuItem{.text = std::string(GetConnTypeName(type)) + (type == connector->GetType() ? "\t•" : ""),
                        .choose = choose,
                        .picture = PictureOf(type)};
    };
    std::vector<MenuItem> items;
    std::ranges::transform(kUsual, std::back_inserter(items), itemFor);
    MenuItem others{"Others"};
    for (int code = 1; code <= static_cast<int>(kLastChoosableConnectorType); ++code)
        if (std::ranges::count(kUsual, ConnectorType{code}) == 0)
            others.submenu.push_back(itemFor(ConnectorType{code}));
    std::ranges::sort(others.submenu, {}, &MenuItem::text);
    items.insert(items.end(), {MenuItem{}, others});
    return items;
}

std::vector<MenuItem> ListLinkOrders(EditorWnd& editor)
{
    const LinkList links = Selected(editor).links;
    std::vector<MenuItem> items;
    const int count = links.size() == 1 ? links.front()->End().Links().size() : 0;
    for (int order = 0; order < count && count > 1; ++order) {
        const auto choose = [&editor, link = WeakRef(links.front()), order] {
            if (link && link->IsAttached())
                editor.Act([&] { editor.Modifier().SetOrder(*link.Get(), order); });
        };
        items.push_back({Format("%d", order + 1), choose, order == links.front()->GetOrders().end});
    }
    return items;
}

/// Moves a View wireless input, or the one behind a control that is being laid out, among those of its source.
Command Reorder(EditorWnd& editor, std::string text, int step)
{
    const auto input = [&editor] {
        auto* in =
            editor.IsLayingOut() ? editor.Panel().GetSelectedFeed() : dynamic_cast<CInstWirelessIn*>(OnlyInst(editor));
        return in && in->IsConnected() && in->GetChannel().type == ConnectorType::View ? in : nullptr;
    };
    const auto run = [&editor, input, step] {
        editor.Modifier().Edit("View Order", editor.Module(), *input(), [&](CInst& each) {
            const auto& in = static_cast<CInstWirelessIn&>(each);
            if (in.IsConnected())
                in.Sources().front()->SetInOrder(in, in.GetOrderIndex() + step);
            each.GetSynth().Service<PropertyRows>().KeepLayouts();
        });
    };
    const auto enabled = [input, step] {
        const CInstWirelessIn* in = input();
        return in &&
               !(step < 0 ? in->Sources().front()->IsFirstInOrder(*in) : in->Sources().front()->IsLastInOrder(*in));
    };
    return {std::move(text), "", run, enabled};
}

Command FindComponent(EditorWnd& e)
{
    return {"&Find a Component", "Ctrl+F", [&e, aim = e.Schematic().GetAim()] { e.Tools().StartSearch(aim); }};
}

Commands MakeComponentCommands(EditorWnd& e)
{
    const auto toggleProperty = [&e] {
        e.Modifier().Edit("Property", e.Module(), *OnlyInst(e), [](CInst& inst) { inst.PropToggle(); });
    };
    return {
        {"&Label", "F2", [&e] { e.Schematic().EditLabel(*OnlyInst(e)); }, [&e] { return OnlyInst(e) != nullptr; }},
        Command{.text = "T&ype", .choices = [&e] { return ListTypes(e); }}.With(
            "What a port or a wireless link carries."),
        Command{.text = "Link &Order", .choices = [&e] { return ListLinkOrders(e); }}.With(
            "Which of an input's links comes first."),
        Command{"Prop&erty", "", toggleProperty, [&e] { return OnlyInst(e) && OnlyInst(e)->PropIsEditable(); },
                [&e] { return OnlyInst(e) && OnlyInst(e)->PropIsShown(); }}
            .With("Gives its value a row on the properties panel of the module around it."),
        Reorder(e, "Bring For&ward", +1).With("Draws it later, over its neighbours on the panel."),
        Reorder(e, "Send &Back", -1).With("Draws it earlier, under its neighbours on the panel."),
    };
}

Commands MakeClipboardCommands(EditorWnd& e)
{
    const auto hasInsts = [&e] { return !Selected(e).insts.empty(); };
    const auto canPaste = [] { return ClipboardHas(kClippingType); };
    const auto erase = [&e] { e.Modifier().Delete(Selected(e)); };
    const auto aim = e.Schematic().GetAim();
    return {
        {"Cu&t", "Ctrl+X Shift+Delete", [&e, erase] { Copy(e), erase(); }, hasInsts},
        {"&Copy", "Ctrl+C Ctrl+Insert", [&e] { Copy(e); }, hasInsts},
        {"&Paste", "Ctrl+V Shift+Insert", [&e, aim] { Paste(e, aim, false); }, canPaste},
        Command{"Paste &Synchronised", "Ctrl+Shift+V", [&e, aim] { Paste(e, aim, true); }, canPaste}
            .With("A copy that stays alike: what is edited in one is edited in all."),
        {"&Delete", "Delete", erase, [&e, hasInsts] { return hasInsts() || !Selected(e).links.empty(); }},
    };
}

Commands MakeNestingCommands(EditorWnd& e)
{
    const auto makeModule = [&e] {
        CInst& module = e.Modifier().MakeModule(Selected(e).insts);
        e.Schematic().Selected().Set({&module});
        e.Schematic().BringIntoSight({&module});
    };
    return {
        {"&Make Module", "Ctrl+G", makeModule, [&e] { return !Selected(e).insts.empty(); }},
        {"&Enter", "Enter", [&e] { e.Enter(*OnlyInst(e)); },
         [&e] { return OnlyInst(e) && ModuleBehind(*OnlyInst(e)); }},
        {"Le&ave", "Backspace", [&e] { e.Show(*e.Module().GetParent()); },
         [&e] { return e.Module().GetParent() != nullptr; }},
    };
}

/// Something about a module that is on or off.
struct ModuleSwitch {
    enum Reach { WithCopies, ThisCopy };

    const char* text;
    const char* help;
    Reach reach;
    bool (*isOn)(CInstCustom&);
    void (*toggle)(CInstCustom&);
    bool (*applies)(CInstCustom&);
};

template <PanelKind kind>
constexpr ModuleSwitch AutomaticPanel(const char* text, const char* help)
{
    return {text,
            help,
            ModuleSwitch::WithCopies,
            [](CInstCustom& m) { return m.Panels().GetWiring(kind) != nullptr; },
            [](CInstCustom& m) {
                m.Panels().ToggleWiring(kind);
                if (kind == PanelKind::Front && m.Panels().GetWiring(kind))
                    MakeRoomForControls(m);
            },
            [](CInstCustom& m) { return m.Panels().CanToggleWiring(kind); }};
}

template <bool ModuleFlags::*flag>
constexpr ModuleSwitch Flag(const char* text, const char* help, ModuleSwitch::Reach reach,
                            bool (*applies)(CInstCustom&))
{
    return {text,
            help,
            reach,
            [](CInstCustom& m) { return m.Flags().*flag; },
            [](CInstCustom& m) { m.Flags().*flag = !(m.Flags().*flag); },
            applies};
}

CInstModStart* FrontOf(CInstCustom& module)
{
    return module.GetParent() ? module.Panels().GetGui(PanelKind::Front) : nullptr;
}

/// The front panel, if its view can come from the module around this one.
CInstModStart* InnerFrontOf(CInstCustom& module)
{
    CInstModStart* front = FrontOf(module);
    return front && front->In(0).IsLinked() ? front : nullptr;
}

const ModuleSwitch kModuleSwitches[] = {
    {"Show &Front Panel", "On the schematic, in place of its connectors' names.", ModuleSwitch::ThisCopy,
     [](CInstCustom& m) { return m.Panels().Shows(PanelKind::Front); },
     [](CInstCustom& m) { m.Panels().ToggleFrontPanel(); }, [](CInstCustom& m) { return FrontOf(m) != nullptr; }},
    {"Show in Pa&rent", "Also on the panel around it. For that, its Module GUI needs a Wireless Input.",
     ModuleSwitch::ThisCopy, [](CInstCustom& m) { return InnerFrontOf(m) && InnerFrontOf(m)->IsShownInParent(); },
     [](CInstCustom& m) { InnerFrontOf(m)->SetShownInParent(!InnerFrontOf(m)->IsShownInParent()); },
     [](CInstCustom& m) { return InnerFrontOf(m) != nullptr; }},
    AutomaticPanel<PanelKind::Front>("A&utomatic Front Panel",
                                     "A panel that needs no component: the modules within show on it."),
    AutomaticPanel<PanelKind::Properties>("Automatic Pr&operties Panel",
                                          "A panel with a row for each value within that is a property."),
    Flag<&ModuleFlags::locked>(
        "&Locked", "It opens only while the setting Advanced Mode is on.", ModuleSwitch::WithCopies,
        [](CInstCustom& m) { return m.GetParent() && (!m.Flags().locked || GetAppSettings().advancedMode); }),
    Flag<&ModuleFlags::leftOutOfExports>(
        "Left Out of E&xports", "For what only helps to build: exported programs and plug-ins do without it.",
        ModuleSwitch::WithCopies, [](CInstCustom& m) { return m.GetParent() != nullptr; }),
    Flag<&ModuleFlags::syncSuspended>("Suspend S&ynchronisation",
                                      "Edits in its copies pass it by, and its own stay here.", ModuleSwitch::ThisCopy,
                                      [](CInstCustom& m) { return m.GetParent() && m.GetSyncCount() > 0; }),
};

Command ToCommand(EditorWnd& e, const ModuleSwitch& each)
{
    const auto run = [&e, &each] {
        CInstCustom& module = TargetModule(e);
        const bool wanted = !each.isOn(module);
        const auto change = [&](CInst& twin) {
            if (each.applies(*twin.AsModule()) && each.isOn(*twin.AsModule()) != wanted)
                each.toggle(*twin.AsModule());
        };
        CInstCustom& scope = each.reach == ModuleSwitch::WithCopies ? module : *module.GetParent();
        e.Modifier().Edit(ReplaceAll(each.text, "&", ""), scope, module, change);
    };
    return {each.text,
            "",
            run,
            [&e, &each] { return each.applies(TargetModule(e)); },
            [&e, &each] { return each.isOn(TargetModule(e)); },
            {},
            each.help};
}

/// Opening and closing a module's properties is looking, not editing: there is nothing to undo.
Commands MakePanelCommands(EditorWnd& e)
{
    const auto shown = [&e] { return TargetModule(e).Panels().Shows(PanelKind::Properties); };
    const auto has = [&e] {
        return &TargetModule(e) != &e.Module() && TargetModule(e).Panels().GetGui(PanelKind::Properties);
    };
    Commands commands{
        {"Show &Properties", "", [&e] { TargetModule(e).Panels().ToggleEditPanel(); }, has, shown},
        Command{"P&in Properties", "", [&e] { TargetModule(e).Flags().propertiesPinned ^= true; }, shown,
                [&e] { return TargetModule(e).Flags().propertiesPinned; }}
            .With("They stay open when something else is clicked."),
    };
    for (const ModuleSwitch& each : kModuleSwitches)
        commands.push_back(ToCommand(e, each));
    return commands;
}

/// With dividing lines between those that aren't empty.
Commands Join(std::initializer_list<Commands> groups)
{
    Commands all;
    for (const Commands& group : groups) {
        if (!all.empty() && !group.empty())
            all.push_back(kDividingLine);
        all.insert(all.end(), group.begin(), group.end());
    }
    return all;
}

} // namespace

CInstCustom& TargetModule(EditorWnd& editor)
{
    CInst* inst = OnlyInst(editor);
    return inst && inst->AsModule() ? *inst->AsModule() : editor.Module();
}

Commands MakeEditCommands(EditorWnd& e)
{
    const UndoStack& history = e.Modifier().History();
    const auto step = [&e](std::string text, const char* keys, const Action* next, auto go) {
        return Command{next ? text + ' ' + next->GetName() : text, keys,
                       [&e, go] {
                           if (const auto changed = (e.Modifier().*go)())
                               e.Show(*changed->module, changed->insts);
                       },
                       [next] { return next != nullptr; }};
    };
    return Join({
        {step("&Undo", "Ctrl+Z Alt+Backspace", history.NextToUndo(), &CSchematicModifier::Undo),
         step("&Redo", "Ctrl+Y Ctrl+Shift+Z", history.NextToRedo(), &CSchematicModifier::Redo)},
        MakeClipboardCommands(e),
        {{"Select &All", "Ctrl+A", [&e] { e.Schematic().Selected().SetAll(e.Module()); }}, FindComponent(e)},
        MakeComponentCommands(e),
    });
}

Commands MakeViewCommands(EditorWnd& e)
{
    const auto face = [&e](const char* text, const char* key, Face face) {
        const auto isShown = [&e, face] { return e.GetFace() == face; };
        return Command{text, key, [&e, face, isShown] { e.SetFace(isShown() ? Face::Schematic : face); }, {}, isShown};
    };
    return {
        face("&Panel", "F4", Face::Panel),
        face("&Lay Out Panel", "Ctrl+E", Face::Layout),
        face("Lay Out P&roperties", "Ctrl+Shift+E", Face::PropertiesLayout),
        Command{"&Modules Only",
                "",
                [&e] { e.Synth().SetFrontPanelView(!e.Synth().ShowsPanelsOnly()); },
                {},
                [&e] { return e.Synth().ShowsPanelsOnly(); }}
            .With("Hides the links and all components that aren't modules."),
        {"&White Paper",
         "",
         [&e] { e.Schematic().ToggleWhitePaper(); },
         {},
         [&e] { return e.Schematic().HasWhitePaper(); }},
        kDividingLine,
        {"Zoom &In", "Ctrl++ Ctrl+=", [&e] { e.Stage().ZoomBy(+1); }},
        {"Zoom &Out", "Ctrl+-", [&e] { e.Stage().ZoomBy(-1); }},
        {"&Actual Size", "Ctrl+0", [&e] { e.Stage().ZoomTo(GetAppSettings().defaultZoom); }},
        kDividingLine,
        {"&Full Screen", "F11", [&e] { e.ToggleFullScreen(); }, {}, [&e] { return e.GetWindow().IsFullScreen(); }},
    };
}

Commands MakeModuleCommands(EditorWnd& e)
{
    const auto unsynchronise = [&e] {
        CInstCustom& root = e.Synth().Root();
        e.Modifier().Edit("End Synchronisation", root, root, [](CInst& all) { all.AsModule()->ClearSyncIds(); });
    };
    const Command endAll{"E&nd All Synchronisation",
                         "Ctrl+Shift+U",
                         unsynchronise,
                         {},
                         {},
                         {},
                         "All copies that are kept alike become modules of their own."};
    return Join({MakeNestingCommands(e), MakePanelCommands(e), {endAll}});
}

Commands MakeKeyCommands(EditorWnd& e)
{
    const auto nudge = [&e](const char* key, Point by) {
        return Command{"", key, [&e, by] {
                           if (e.IsLayingOut())
                               e.Panel().MoveSelected(by);
                           else if (const InstList insts = Selected(e).insts; !insts.empty())
                               e.Modifier().Move(insts, by);
                       }};
    };
    return {
        nudge("Left", {-1, 0}),
        nudge("Right", {1, 0}),
        nudge("Up", {0, -1}),
        nudge("Down", {0, 1}),
        {"", "Enter",
         [&e] {
             e.Schematic().BringIntoSight({OnlyInst(e)});
             OnlyInst(e)->PropStartEdit();
         },
         [&e] { return OnlyInst(e) != nullptr; }},
        {"", "Esc", [&e] { e.ToggleFullScreen(); }, [&e] { return e.GetWindow().IsFullScreen(); }},
        {"", "Esc", [&e] { e.Schematic().Selected().Set({}); }},
        {"", "Ctrl+K",
         [&e] {
             e.Modifier().Devices().TogglePcKeyboard();
             if (!e.Synth().Service<SynthMidi>().Inputs().Of(SynthMidi::kPcKeyboard))
                 e.Warn("The letters play no notes now. Ctrl+K lets them play again.");
         }},
    };
}

std::vector<MenuItem> MakeContextMenu(EditorWnd& e)
{
    const auto possible = [](Commands commands) {
        std::erase_if(commands, [](const Command& command) { return !command.IsEnabled(); });
        return commands;
    };
    const bool isSchematic = e.GetFace() == Face::Schematic;
    const bool isOnPaper = isSchematic && Selected(e).insts.empty() && Selected(e).links.empty();
    const Commands commands = Join({
        isOnPaper ? Commands{FindComponent(e)} : Commands{},
        possible(MakeComponentCommands(e)),
        possible(MakeNestingCommands(e)),
        isSchematic ? possible(MakeClipboardCommands(e)) : Commands{},
        &TargetModule(e) != &e.Module() ? possible(MakePanelCommands(e)) : Commands{},
    });
    return ToMenuItems(commands, e);
}
