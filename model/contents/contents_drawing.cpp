#include "model/contents/contents_look.h"
#include "model/module/module.h"
#include "model/synth.h"

void CInstCustomContents::Draw(Graphics& graphics, float zoom, const ContentsLook& look)
{
    const bool panelsOnly = m_owner.GetSynth().ShowsPanelsOnly();
    const auto drawLinks = [&](ContentsLook::Links layer) {
        if (look.links == layer && !panelsOnly)
            for (const CLink* link : look.only ? look.only->links : Links())
                link->Draw(graphics, zoom, look.paper);
    };
    const auto draw = [&](CInst& inst) {
        if (inst.AsModule() || !panelsOnly)
            inst.Draw(graphics, zoom);
    };

    drawLinks(ContentsLook::Links::Below);
    if (look.only)
        for (CInst* inst : look.only->insts)
            draw(*inst);
    else
        for (size_t i = 0; i < m_insts.size(); ++i) // painting a panel sends triggers, and they may do anything
            draw(*m_insts[i]);
    drawLinks(ContentsLook::Links::OnTop);
}
