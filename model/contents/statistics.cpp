#include "model/contents/statistics.h"

#include "model/module/module.h"
#include "model/synth.h"
#include "model/wireless/matching.h"

namespace {

void CountComponents(CInstCustom& module, Statistics& statistics)
{
    statistics.links += module.Contents().Links().size();
    for (const auto& child : module.Insts()) {
        if (CInstCustom* inner = child->AsModule()) {
            ++statistics.modules;
            statistics.syncedModules += inner->IsSynced();
            CountComponents(*inner, statistics);
        } else {
            ++statistics.primitives;
        }
    }
}

} // namespace

Statistics CollectStatistics(CSynth& synth)
{
    Statistics statistics;
    CountComponents(synth.Root(), statistics);
    for (const CInstWirelessOut* out : WirelessOutputsOf(synth).Members())
        statistics.wirelessLinks += out->MatchedIns().size();
    return statistics;
}
