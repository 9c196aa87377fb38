#include "engine/devices/audio/asio_in.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/streams/numbers.h"
#include "engine/streams/program/data_block.h"
#include "model/synth.h"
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

void CInstAsioIn::CloseDevice()
{
    AsioSelector::CloseDevice();
    const std::scoped_lock lock(GetSynth().EngineLock());
    for (auto& channel : m_channels) // or another device would play the last buffer over and over
        channel.fill(0);
}

void CInstAsioIn::OnControlPanelClosed()
{
    Audio().UpdateSampleRate();
}

void CInstAsioIn::Process(std::span<const float* const> inputs, int first, int frames)
{
    *m_readPosition = 0;
    *m_bufferSize = frames;
    for (size_t channel = 0; channel < inputs.size(); ++channel)
        std::ranges::transform(std::span(inputs[channel] + first, frames), m_channels[channel].begin(),
                               NumberOrSilence);
}

// The code

std::string CInstAsioIn::GenerateCode() const
{
    const std::string loadPositionAddress = Format("mov eax,%d;\r\n", AddressOf(m_readPosition));

    std::string text = loadPositionAddress + "mov eax,[eax];\r\nshl eax,2;\r\n";
    for (int out = 0; out < OutputCount(); ++out) {
        const auto channel = m_channels.Ptr() + std::min(out, kMaxAsioChannels - 1); // no driver fills the last
        text +=
            Format("push eax;\r\nadd eax,%d;\r\nfld [eax];\r\nfstp out%d[0];\r\npop eax;\r\n", AddressOf(channel), out);
    }
    text += loadPositionAddress + "inc [eax];\r\n";

    // At the end of the buffer, back to its start.
    text += Format("mov eax,%d;\r\npush ebx;\r\nmov ebx,[eax];\r\n", AddressOf(m_bufferSize));
    text += loadPositionAddress + "mov eax,[eax];\r\ncmp eax,ebx;\r\njl end;";
    text += loadPositionAddress + "mov [eax],0;\r\nend:pop ebx;\r\n";
    return text;
}

void CInstAsioIn::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    m_pCode = AssembleAsmCode(GenerateCode()).code;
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
