#pragma once

#include "model/inst.h"
#include "platform/files/archive.h"

/// "Colour Switch": gives the colour of the input that changed last.
class CInstLSwitchColour : public CInst {
public:
    using CInst::CInst;

private:
    bool ActsOn(int in) const override { return true; }
    bool RecordHolds(int in) const override { return in != m_lastInput; }
    void L2R_Trigger(int id, int in) override
    {
        const bool isRepeat = !m_trigger.Enter(id) && in == m_lastInput;
        m_hasBeenUsed = true;
        if (!isRepeat && Take(id, in))
            Out(0).SendTrigger(id);
    }

    std::optional<Colour> R2L_GetColor(int id, int out) override
    {
        if (!std::exchange(m_hasBeenUsed, true)) // the record doesn't hold the colour
            Take(id, m_lastInput);
        return m_colour;
    }

    void Refresh() override { Take(NewTriggerId(), m_lastInput); }
    void SaveExtra(ArchiveWriter& archive) override { archive.WriteU8(m_lastInput); }
    void LoadExtra(ArchiveReader& archive, int version) override
    {
        m_lastInput = archive.ReadU8() == 1;
        m_hasBeenUsed = false;
    }

    bool Take(int id, int in)
    {
        const std::optional<Colour> colour = In(in).GetColor(id);
        if (colour) {
            m_colour = *colour;
            m_lastInput = in;
        }
        return colour.has_value();
    }

    Colour m_colour = kBlack;
    int m_lastInput = 0;
    bool m_hasBeenUsed = false;
    OncePerId m_trigger;
};
