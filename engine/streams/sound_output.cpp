#include "engine/streams/sound_output.h"

#include "engine/streams/stream_engine.h"
#include "engine/streams/stream_program.h"
#include "model/inst.h"
#include "platform/messages.h"
#include "platform/text/text.h"

SoundOutput::SoundOutput(CInst& owner) : m_owner(owner), m_engine(StreamsOf(owner.GetSynth())) {}

SoundOutput::~SoundOutput()
{
    if (IsRunning())
        m_engine.SetRunningOutput(nullptr);
}

bool SoundOutput::IsRunning() const
{
    return m_engine.GetRunningOutput() == this;
}

void SoundOutput::ReLink(int id)
{
    if (IsRunning())
        m_engine.ReLink(id, StreamEngine::Rerouted::MonoSection);
}

void SoundOutput::ReLinkAll(int id)
{
    if (!m_relinkAll.Enter(id))
        return;
    const int adaptation = m_owner.NewTriggerId();
    for (int in = 0; in < m_owner.InputCount(); ++in)
        m_owner.In(in).SetInOutType(adaptation, ConnectorType::Mono);
}

void SoundOutput::WarnIfTooLong(const StreamCode& code, CompileOccasion occasion) const
{
    const bool isAsio = m_owner.GetKind() == Kind::AsioOut;
    if (code.CodeSize() > StreamCode::kWarningSize)
        ShowMessage(isAsio && occasion == CompileOccasion::ReLink
                        ? "CInstASIOSoundOut::Compile> error: code exceeded"
                        : "CInstDirectSoundOut::Compile> error: code exceeded");
    if (code.InitCodeSize() > StreamCode::kWarningSize) {
        ShowMessage("CInstDirectSoundOut::Compile> error: codeInit exceeded");
        if (isAsio)
            ShowMessage(Format("Init code size = %d, max = %d", code.InitCodeSize(), StreamCode::kCapacity));
    }
}

void SoundOutput::AnnounceListing() const
{
    m_owner.Out(0).SendTrigger(m_owner.NewTriggerId());
}

std::string SoundOutput::Dump() const
{
    StreamProgram* program = m_engine.GetProgram();
    if (!IsRunning() || !program)
        return "No audio code compiled";

    const ProgramCode& code = program->GetCode();
    std::string text =
        Format("Data Size=%d\r\nInit Code Size=%d\r\nCode Size=%d\r\n", program->GetSoundProcess().Block().Size(),
               code.mono->InitCodeSize(), code.mono->CodeSize());
    for (size_t in = 0; in < code.channelOffsets.size(); ++in)
        text += Format("in%zu=%d\r\n", in, code.channelOffsets[in]);
    return text + "\r\n" + code.mono->Listing();
}
