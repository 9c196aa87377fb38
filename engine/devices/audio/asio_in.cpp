#include "engine/devices/audio/asio_in.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/streams/program/data_block.h"
#include "platform/text/text.h"

// The device

void CInstAsioIn::UseSelectedDevices()
{
    Audio().Seat(*this);
    JoinDriver();
}

void CInstAsioIn::Unregister()
{
    AsioSelector::Unregister();
    Audio().Unseat(*this);
}

void CInstAsioIn::OnControlPanelClosed()
{
    Audio().UpdateSampleRate();
}

// The code

void CInstAsioIn::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    m_pCode = AssembleAsmCode(Audio().Inputs().Text(OutputCount())).code;
    m_outOffsets.resize(OutputCount());
    for (int out = 0; out < OutputCount(); ++out) {
        m_outOffsets[out] = layout.Allocate(*this);
        m_pCode->PatchVar(Format("out%d", out), m_outOffsets[out]);
    }
}

int CInstAsioIn::R2L_GetOffset(int out)
{
    return out < std::ssize(m_outOffsets) ? m_outOffsets[out] : kUnlinkedOffset;
}

void CInstAsioIn::R2L_Compile(int id, int stage, CodeBuffer& code, int)
{
    if (m_stages[stage].Enter(id) && m_pCode)
        code.Append(m_pCode->Stage(stage));
}
