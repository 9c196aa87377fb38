#include "model/file/outline.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/contents/statistics.h"
#include "model/file/module_header.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"
#include "model/wiring/connector_labels.h"
#include "platform/text/text.h"

#include <ranges>

namespace {

/// After a blank and on one line, cut short where it is long; nothing for an empty text.
std::string Quoted(std::string_view text)
{
    constexpr size_t kLongest = 60;
    if (text.empty())
        return "";
    const std::string line = ReplaceAll(ReplaceAll(text.substr(0, kLongest), "\r", ""), "\n", "\\n");
    return " \"" + line + (text.size() > kLongest ? "\"..." : "\"");
}

/// "2.0" is the first component within the root's third.
std::string Number(CInst& inst)
{
    std::string number;
    for (const int index : CInstRef(&inst).GetIndexPath(CInstRef(&inst.GetSynth().Root())) | std::views::reverse)
        number += (number.empty() ? "" : ".") + std::to_string(index);
    return number.empty() ? "root" : number;
}

std::string Title(CInst& inst)
{
    return Number(inst) + ' ' + std::string(inst.GetSymbol().GetIdentifier()) + Quoted(inst.GetLabel());
}

template <class Side>
std::string NameOf(const Side& connector)
{
    return std::to_string(connector.GetIndex()) + Quoted(LabelOf(connector));
}

std::string TypeOf(const Connector& connector)
{
    return std::string(GetConnTypeName(connector.GetType()));
}

/// What a component gets, sends and refers to.
StringArray Connections(CInst& inst)
{
    StringArray lines;
    for (const auto& input : inst.Inputs()) {
        for (const CLink* link : input->Links()) {
            const CInstOutput& source = link->Start();
            lines.push_back("in " + NameOf(*input) + " <- " + TypeOf(source) + " from " + Title(source.GetOwner()) +
                            " out " + NameOf(source));
        }
    }
    if (const auto* out = dynamic_cast<CInstWirelessOut*>(&inst))
        for (CInstWirelessIn* in : out->MatchedIns())
            lines.push_back("~> " + TypeOf(out->In(0)) + " to " + Title(*in));
    if (inst.GetKind() == Kind::Reference) {
        CInstCustom* module = inst.In(0).GetInstCustom(inst.NewTriggerId());
        lines.push_back("=> refers to " + (module ? Title(*module) : "nothing"));
    }
    return lines;
}

void Append(std::string& text, CInst& inst, const std::string& indent)
{
    text += indent + Title(inst) + Format(" at %d,%d", inst.GetPos().x, inst.GetPos().y);
    for (const std::string& value : inst.PropGetValues())
        text += value.empty() ? "" : " =" + Quoted(value);
    text += '\n';

    const std::string deeper = indent + "    ";
    for (const std::string& line : Connections(inst))
        text += deeper + line + '\n';
    if (const CInstCustom* module = inst.AsModule())
        for (const auto& child : module->Insts())
            Append(text, *child, deeper);
}

} // namespace

std::string Outline(CSynth& synth)
{
    const Statistics count = CollectStatistics(synth);
    std::string text = Format("modules: %d (%d synchronised), other components: %d, links: %d, wireless links: %d\n",
                              count.modules, count.syncedModules, count.primitives, count.links, count.wirelessLinks);
    Append(text, synth.Root(), "");
    return text;
}

std::string Outline(const ModuleHeader& header)
{
    return "module file" + Quoted(header.title) +
           Format(", version %d, panel %d x %d", header.version, header.panelSize.width, header.panelSize.height) +
           (header.fullScreen ? ", full screen" : "") + (header.exported ? ", exported" : "") + '\n';
}
