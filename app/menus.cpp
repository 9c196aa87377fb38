#include "app/menus.h"

#include "catalogue/kinds.h"
#include "editor/player_wnd.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/streams/stream_engine.h"
#include "model/bases/option_selector.h"
#include "model/module/module.h"
#include "platform/text/text.h"

namespace {

using Selectors = std::vector<CInstOptionSelector*>;

constexpr int kZoomPercentages[] = {25, 50, 75, 100, 125, 150, 175, 200};

const MenuItem kDividingLine;

Selectors FindSelectors(const std::vector<CInstCustom*>& roots, const std::vector<Kind>& kinds)
{
    Selectors found;
    for (const Kind kind : kinds)
        for (CInstCustom* root : roots)
            root->ForEachModule([&](CInstCustom& module) {
                for (const auto& inst : module.Insts())
                    if (inst->GetKind() == kind)
                        found.push_back(static_cast<CInstOptionSelector*>(inst.get()));
            });
    return found;
}

MenuItem MakeOptionItem(CInstOptionSelector& selector, int option)
{
    MenuItem item{.text = AsMenuText(selector.GetOptionName(option)), .ticked = selector.IsOptionSelected(option)};
    if (selector.GetKind() == Kind::MidiIn && option == CInstXMidiIn::kPcKeyboardOption)
        item.text += "\tCtrl+K";
    if (*item.ticked || !selector.IsOptionBlocked(option))
        item.choose = [chosen = WeakRef<CInstOptionSelector>(&selector), option] {
            if (chosen)
                chosen->ToggleByHand(option);
        };
    return item;
}

/// The components keep the names that schematics know them by; a player sees what is behind them.
std::string SectionName(const CInst& selector)
{
    if (!selector.GetLabel().empty())
        return selector.GetLabel();
    switch (selector.GetKind()) {
    case Kind::AsioOut: return "JACK Out (low latency)";
    case Kind::AsioIn: return "JACK In";
    case Kind::DirectSoundOut: return "Sound Card Out";
    default: return selector.GetName();
    }
}

/// Where several components share a menu, each has a section under its name.
std::vector<MenuItem> ListOptions(const Selectors& selectors)
{
    if (selectors.empty())
        return {{"<not used>"}};

    std::vector<MenuItem> items;
    for (CInstOptionSelector* selector : selectors) {
        if (!items.empty())
            items.push_back(kDividingLine);
        if (selectors.size() > 1)
            items.push_back({AsMenuText(SectionName(*selector))});
        if (selector->GetOptionCount() == 0)
            items.push_back({selector->GetEmptyText()});
        for (int option = 0; option < selector->GetOptionCount(); ++option)
            items.push_back(MakeOptionItem(*selector, option));
    }
    return items;
}

std::vector<MenuItem> ListZooms(CSchematicWnd& view)
{
    const auto zoomTo = [&view](std::string text, float zoom) {
        return MenuItem{std::move(text), [&view, zoom] { view.SetZoom(zoom); }, view.GetZoom() == zoom};
    };

    std::vector<MenuItem> items;
    for (const int percent : kZoomPercentages)
        items.push_back(zoomTo(Format("%d %%", percent), kNaturalZoom * percent / 100));
    items.push_back(kDividingLine);
    items.push_back(zoomTo("Fit to &Screen", view.GetZoomThatFitsScreen()));
    items.push_back({"&Full Screen\tF11", [&view] { view.ToggleFullScreen(); }});
    return items;
}

} // namespace

std::vector<Menu> MakeDeviceMenus(std::function<std::vector<CInstCustom*>()> roots)
{
    const auto menu = [&roots](std::string title, std::vector<Kind> kinds) {
        return Menu{std::move(title), [roots, kinds] { return ListOptions(FindSelectors(roots(), kinds)); }};
    };
    return {
        menu("&Audio", {Kind::AsioOut, Kind::AsioIn, Kind::DirectSoundOut}),
        menu("MIDI &In", {Kind::MidiIn}),
        menu("MIDI &Out", {Kind::MidiOut}),
    };
}

Menu MakeZoomMenu(CSchematicWnd& view)
{
    return {"&Zoom", [&view] { return ListZooms(view); }};
}

std::string DescribeSound(CSynth& synth, bool hasHiddenOutput)
{
    const StreamEngine& engine = StreamsOf(synth);
    if (const float percent = engine.GetCpuLoad(); percent != CpuLoad::kUnknown)
        return Format("CPU %.1f %%", percent);
    return (hasHiddenOutput || HasAudioOutput(synth)) && !engine.GetRunningOutput() ? "Audio is off" : "";
}
