#include "engine/streams/sound_output.h"

#include "catalogue/kinds.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/stream_engine.h"
#include "model/inst.h"
#include "platform/messages.h"
#include "platform/text/text.h"

namespace {

void WarnForDevice(bool isAsio, const StreamCode& code, CompileOccasion occasion)
{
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

void WarnForStudio(const StreamCode& code)
{
    constexpr int kWarningSize = 40'000;
    if (code.CodeSize() > kWarningSize)
        ShowMessage("CInstDirectSoundOut::Compile> error: code>40000");
    if (code.InitCodeSize() > kWarningSize)
        ShowMessage("CInstDirectSoundOut::Compile> error: codeInit>40000");
}

} // namespace

void WarnIfTooLong(const SoundOutput* sink, const StreamCode& code, CompileOccasion occasion)
{
    const Kind kind = sink ? sink->GetOwner().GetKind() : Kind::ExternalMonoOut;
    if (kind == Kind::HostAudioOutput)
        WarnForStudio(code);
    else if (kind != Kind::ExternalMonoOut)
        WarnForDevice(kind == Kind::AsioOut, code, occasion);
    else if (!code.IsComplete())
        ShowMessage("CSynth::CompileRoot> error: code exceeded");
}

SoundOutput::SoundOutput(CInst& owner) : m_owner(owner), m_engine(StreamsOf(owner.GetSynth())) {}

SoundOutput::~SoundOutput()
{
    if (m_engine.GetRunningOutput() == this)
        m_engine.SetRunningOutput(nullptr);
}

bool SoundOutput::IsRunning() const
{
    return std::ranges::count(m_engine.Sinks(), this) > 0;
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

void SoundOutput::AnnounceListing() const
{
    if (m_owner.OutputCount() > 0)
        m_owner.Out(0).SendTrigger(m_owner.NewTriggerId());
}

std::string SoundOutput::Dump() const
{
    StreamProgram* program = m_engine.GetProgram();
    if (!IsRunning() || !program)
        return "No audio code compiled";

    const ProgramCode& code = program->GetCode();
    std::string text = Format("Data Size=%d\r\n", program->GetSoundProcess().Block().Size());
    if (m_owner.GetKind() != Kind::HostAudioOutput)
        text += Format("Init Code Size=%d\r\nCode Size=%d\r\n", code.mono->InitCodeSize(), code.mono->CodeSize());
    for (size_t in = 0; in < code.channelOffsets.size(); ++in)
        text += Format("in%zu=%d\r\n", in, code.channelOffsets[in]);
    constexpr size_t kListedInitBytes = 100;
    return text + "\r\n" + code.mono->Listing(kListedInitBytes);
}
