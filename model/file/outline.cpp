#include "model/file/outline.h"

#include "catalogue/symbol.h"
#include "model/file/module_header.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/module/statistics.h"
#include "model/synth.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"
#include "platform/text.h"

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

template <class Pins, class Ports>
std::string NameOf(const Connector& connector, const Pins& pins, const Ports* ports)
{
    const size_t index = connector.GetIndex();
    if (ports)
        return std::to_string(index) + Quoted((*ports)[index]->GetLabel());
    return std::to_string(index) + Quoted(index < pins.size() ? pins[index].label : "");
}

std::string NameOf(const CInstInput& input)
{
    const CInstCustom* module = input.GetOwner().AsModule();
    return "in " + NameOf(input, input.GetOwner().GetSymbol().GetInputs(), module ? &module->InPorts() : nullptr);
}

std::string NameOf(const CInstOutput& output)
{
    const CInstCustom* module = output.GetOwner().AsModule();
    return "out " + NameOf(output, output.GetOwner().GetSymbol().GetOutputs(), module ? &module->OutPorts() : nullptr);
}

std::string TypeOf(const Connector& connector)
{
    return std::string(GetConnTypeName(connector.GetType()));
}

class Outliner {
public:
    std::string Text() && { return std::move(m_text); }

    void Component(CInst& inst, int depth)
    {
        std::string line = Title(inst) + Format(" at %d,%d", inst.GetPos().x, inst.GetPos().y);
        for (const std::string& value : inst.PropGetValues())
            line += value.empty() ? "" : " =" + Quoted(value);
        Line(depth, line);

        Links(inst, depth + 1);
        if (const auto* out = dynamic_cast<CInstWirelessOut*>(&inst))
            Wireless(*out, depth + 1);
        if (inst.GetKind() == Kind::Reference)
            Reference(inst, depth + 1);
        if (CInstCustom* module = inst.AsModule())
            Contents(*module, depth + 1);
    }

    void Line(int depth, const std::string& line) { m_text += std::string(4 * depth, ' ') + line + '\n'; }

private:
    void Links(const CInst& inst, int depth)
    {
        for (const auto& input : inst.Inputs())
            for (const CLink* link : input->Links())
                Line(depth, NameOf(*input) + " <- " + TypeOf(link->Start()) + " from " +
                                Title(link->Start().GetOwner()) + ' ' + NameOf(link->Start()));
    }

    void Wireless(const CInstWirelessOut& out, int depth)
    {
        for (CInstWirelessIn* in : out.MatchedIns())
            Line(depth, "~> " + TypeOf(out.In(0)) + " to " + Title(*in));
    }

    void Reference(const CInst& reference, int depth)
    {
        CInstCustom* module = reference.In(0).GetInstCustom(reference.NewTriggerId());
        Line(depth, "=> refers to " + (module ? Title(*module) : "nothing"));
    }

    void Contents(const CInstCustom& module, int depth)
    {
        for (const auto& child : module.Insts())
            Component(*child, depth);
    }

    std::string m_text;
};

} // namespace

std::string Outline(CSynth& synth)
{
    const Statistics count = CollectStatistics(synth);
    Outliner outliner;
    outliner.Line(0, Format("modules: %d (%d synchronised), other components: %d, links: %d, wireless links: %d",
                            count.modules, count.syncedModules, count.primitives, count.links, count.wirelessLinks));
    outliner.Component(synth.Root(), 0);
    return std::move(outliner).Text();
}

std::string Outline(const ModuleHeader& header)
{
    return "module file" + Quoted(header.title) +
           Format(", version %d, panel %d x %d", header.version, header.panelSize.width, header.panelSize.height) +
           (header.fullScreen ? ", full screen" : "") + (header.exported ? ", exported" : "") + '\n';
}
