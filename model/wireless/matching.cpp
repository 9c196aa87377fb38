#include "model/wireless/matching.h"

#include "catalogue/kinds.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wireless/wireless_in.h"

namespace {

using Outs = std::vector<CInstWirelessOut*>;

struct WirelessOutputs : SynthService {
    explicit WirelessOutputs(CSynth&) {}
    Roster<CInstWirelessOut> roster;
};

/// The outputs by where and what they send, so that an input finds its own by looking once into each module around it.
class Transmitters {
public:
    explicit Transmitters(CSynth& synth)
    {
        for (CInstWirelessOut* out : WirelessOutputsOf(synth).Members())
            m_outs[{out->GetBase(), out->GetChannel()}].push_back(out);
    }

    /// Collects what `inner`, a module within `outer`, receives. Answers the outermost module whose outputs can reach
    /// it, or null when nothing is in the way.
    const CInstCustom* Listen(const CInstCustom* inner, const CInstCustom* outer, const WirelessChannel& channel,
                              Outs& heard) const
    {
        for (; outer; inner = outer, outer = outer->GetEnclosing()) {
            const auto found = m_outs.find({outer, channel});
            if (found == m_outs.end())
                continue;
            const Outs& outs = found->second;
            const auto isItsOwn = [&](const CInstWirelessOut* out) { return out->GetParent() == inner; };
            std::ranges::remove_copy_if(outs, std::back_inserter(heard), isItsOwn);
            // A module that sends to its neighbours hides the channel from them, but not from itself.
            if (!std::ranges::all_of(outs, &CInstWirelessOut::IsModuleWireless) || std::ranges::none_of(outs, isItsOwn))
                return outer;
        }
        return nullptr;
    }

private:
    std::map<std::pair<const CInstCustom*, WirelessChannel>, Outs> m_outs;
};

/// In the order in which outputs serve them.
void CollectIns(CInstCustom& module, std::vector<CInstWirelessIn*>& ins)
{
    if (CInst* automatic = module.Panels().WiringInst(WiringPart::WirelessIn))
        ins.push_back(static_cast<CInstWirelessIn*>(automatic));
    for (const auto& child : module.Insts()) {
        if (child->GetKind() == Kind::WirelessInput)
            ins.push_back(static_cast<CInstWirelessIn*>(child.get()));
        else if (CInstCustom* inner = child->AsModule())
            CollectIns(*inner, ins);
        else if (CInstCustom* row = child->PropGetDialog())
            CollectIns(*row, ins);
    }
}

std::vector<CInstWirelessIn*> InsWithin(CInstCustom& module)
{
    std::vector<CInstWirelessIn*> ins;
    CollectIns(module, ins);
    return ins;
}

/// The order in which a load registers them, whatever edits and undo have made of it since.
void SortAsLoaded(Outs& outs)
{
    std::map<const CInst*, std::vector<unsigned>> paths;
    for (const CInst* out : outs) {
        std::vector<unsigned>& path = paths[out];
        // Unsigned: an automatic wiring has the index -1, and its record stands behind the children's.
        for (const CInst* inst = out; inst->GetParent(); inst = inst->GetParent())
            path.insert(path.begin(), inst->GetIndexInParent());
    }
    std::ranges::stable_sort(
        outs, {}, [&](const CInst* out) -> auto& { return paths[out]; });
}

void Relink(CSynth& synth, Outs outs)
{
    if (outs.empty())
        return;
    SortAsLoaded(outs);
    const Transmitters transmitters(synth);
    std::map<CInstWirelessOut*, CInstWirelessOut::Ins> audience;
    for (CInstWirelessIn* in : InsWithin(synth.Root())) {
        Outs heard;
        transmitters.Listen(in->GetParent(), in->GetParent()->GetEnclosing(), in->GetChannel(), heard);
        for (CInstWirelessOut* out : heard)
            if (out->Matches(*in))
                audience[out].push_back(in);
    }

    // All let go first, so that an input's sources come to stand in the order of the outputs.
    for (CInstWirelessOut* out : outs)
        out->DisconnectAll();
    for (CInstWirelessOut* out : outs)
        out->ConnectTo(std::move(audience[out]));
}

/// Answers the ends that have other peers than when this was last called, outputs before inputs.
std::vector<WeakRef<CInstWireless>> NoteAllPeers(CSynth& synth)
{
    std::vector<CInstWireless*> ends;
    std::ranges::copy(WirelessOutputsOf(synth).Members(), std::back_inserter(ends));
    std::ranges::copy(InsWithin(synth.Root()), std::back_inserter(ends));
    std::erase_if(ends, [](CInstWireless* end) { return !end->NotePeers(); });
    return {ends.begin(), ends.end()};
}

bool LiesWithin(const CInstCustom* module, const CInstCustom& outer)
{
    return module && (module->GetEnclosing() == &outer || LiesWithin(module->GetEnclosing(), outer));
}

} // namespace

Roster<CInstWirelessOut>& WirelessOutputsOf(CSynth& synth)
{
    return synth.Service<WirelessOutputs>().roster;
}

void LinkAllWireless(CSynth& synth)
{
    Outs unresolved;
    WirelessOutputsOf(synth).ForEach([&](CInstWirelessOut& out) {
        if (!out.ResolveStoredOrder())
            unresolved.push_back(&out);
    });
    Relink(synth, unresolved);
    NoteAllPeers(synth); // opening a file tells of none
}

void RelinkAllWireless(CSynth& synth)
{
    Relink(synth, WirelessOutputsOf(synth).Members());
    const auto rewiring = synth.Rewiring(false); // what comes by a name may not be what came before
    for (const auto& end : NoteAllPeers(synth))
        if (end)
            end->OnNewPeers();
}

void RelinkWireless(CSynth& synth, const WirelessChannel& channel)
{
    Outs outs = WirelessOutputsOf(synth).Members();
    std::erase_if(outs, [&](const CInstWirelessOut* out) { return out->GetChannel() != channel; });
    Relink(synth, outs);
}

std::vector<CInstWirelessIn*> FindWirelessIns(CInstCustom& module, const WirelessChannel& channel)
{
    const Transmitters transmitters(module.GetSynth());
    std::vector<CInstWirelessIn*> ins = InsWithin(module);
    std::erase_if(ins, [&](const CInstWirelessIn* in) {
        const CInstCustom* home = in->GetParent();
        Outs heard;
        return in->GetChannel() != channel || home == &module ||
               LiesWithin(transmitters.Listen(home, home->GetEnclosing(), channel, heard), module);
    });
    return ins;
}

std::map<const CInstCustom*, Outs> FindWirelessOuts(CSynth& synth, const WirelessChannel& channel)
{
    const Transmitters transmitters(synth);
    std::map<const CInstCustom*, Outs> heard;
    synth.Root().ForEachModule(
        [&](CInstCustom& module) { transmitters.Listen(nullptr, &module, channel, heard[&module]); });
    return heard;
}
