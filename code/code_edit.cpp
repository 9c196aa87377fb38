// From the text to code, and that code's part in streams and events.

#include "code/code_edit.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "asm/reading/doubts.h"
#include "asm/running/loader.h"
#include "asm/units/code_check.h"
#include "catalogue/kinds.h"
#include "code/dsp/compiler.h"
#include "code/dsp/reader.h"
#include "model/messages/midi_message.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wiring/midi_ways.h"
#include "platform/messages.h"

#include <algorithm>

namespace {

/// All that event code can say about a note is whether it begins or ends.
constexpr int16_t kEventNote = 64;
constexpr int16_t kEventVelocity = 100;

CInstCodeEdit::Mode ModeOf(Kind kind)
{
    using enum CInstCodeEdit::Mode;
    switch (kind) {
    case Kind::Code: return Dsp;
    case Kind::Events: return Events;
    case Kind::CodeGraphEdit: return Untranslated;
    default: return Assembler;
    }
}

} // namespace

CInstCodeEdit::CInstCodeEdit(const Placement& placement) : WithTextField(placement), m_mode(ModeOf(GetKind()))
{
    SetCode(std::make_unique<CCode>());
}

void CInstCodeEdit::SetCodeText(std::string text)
{
    m_text = std::move(text);
    ApplyCode();
    if (const auto doubt = m_mode == Mode::Assembler ? DoubtStack(*GetCode()) : std::nullopt)
        Complain("is run, but it may go wrong", Describe(*doubt));
    RebuildConnectors();
    GetSynth().Compile(); // before any component is told: a new voice would start from the old code's variables
    Out(kTextOutput).SendTrigger(NewTriggerId());
    GetSynth().Redraw();
}

bool CInstCodeEdit::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        SetCodeText(texts.front());
    return true;
}

/// What the text's reader has to say, if anything. Quick enough for every key.
std::string CInstCodeEdit::FindComplaint() const
{
    TextRemarks remarks;
    switch (m_mode) {
    case Mode::Assembler: {
        const Reading reading = ReadAsmText(m_text);
        remarks = {.stop = reading.stop, .doubt = FindDoubt(m_text, reading)};
        break;
    }
    case Mode::Dsp: remarks = ReadDspCode(m_text); break;
    case Mode::Events: remarks = SplitEventCode(m_text); break;
    case Mode::Untranslated: break;
    }
    const std::optional<TextStop>& complaint = remarks.stop ? remarks.stop : remarks.doubt;
    return complaint ? complaint->Describe() : "";
}

void CInstCodeEdit::ApplyCode()
{
    m_complaint = FindComplaint();
    m_isLeftOut = false;
    m_guards = {};
    switch (m_mode) {
    case Mode::Assembler: m_assemblerText = m_text; [[fallthrough]];
    case Mode::Untranslated: return UseCodeIfSound(AssembleAsmCode(m_assemblerText).code, CheckStack);
    case Mode::Dsp: m_assemblerText = TranslateDspCode(); return SetCode(AssembleAsmCode(m_assemblerText).code);
    case Mode::Events: return UseEventCode(m_text);
    }
}

std::string CInstCodeEdit::TranslateDspCode()
{
    DspTranslation translation = CompileEasyCode(m_text);
    if (translation.refusal)
        Complain("will not be run", translation.refusal->Describe());
    return std::move(translation.text);
}

/// Code that fails the check leaves its connectors behind, so that their links stay.
void CInstCodeEdit::UseCodeIfSound(std::unique_ptr<CCode> code, CodeCheck check)
{
    const std::optional<CodeFault> fault = check(*code);
    if (!fault) {
        m_guards = GuardStages(*code);
        return SetCode(std::move(code));
    }

    Complain("will not be run", Describe(*fault));
    SetCode(std::make_unique<CCode>());
    for (const CodeConnector& input : code->Inputs())
        GetCode()->AddInput(input);
    for (const CodeConnector& output : code->Outputs())
        GetCode()->AddOutput(output);
}

std::string CInstCodeEdit::Describe(const CodeFault& fault) const
{
    if (m_assemblerText.empty())
        return "it has " + fault.Describe();
    return TextStop::At(m_assemblerText, FindInText(m_assemblerText, fault.stage, fault.offset),
                        "there are " + fault.what)
        .Describe();
}

/// Shows it on the component, and in a message that tells which component it is.
void CInstCodeEdit::Complain(const char* consequence, std::string complaint)
{
    m_complaint = std::move(complaint);
    if (m_pane.Editor().IsOpen()) // what is still wrong at the end is told then
        return Warn(m_complaint);
    ShowMessage(Introduce() + " " + consequence + ": " + m_complaint + ".");
}

std::string CInstCodeEdit::Introduce() const
{
    if (!GetLabel().empty())
        return "The code \"" + GetLabel() + "\"";
    const std::string module = GetParent() ? GetParent()->GetLabel() : "";
    return module.empty() ? "The code" : "The code in \"" + module + "\"";
}

/// Event code has connectors, and no machine code.
void CInstCodeEdit::UseEventCode(std::string_view text)
{
    m_events.SetText(text);
    SetCode(std::make_unique<CCode>());
    for (const auto& [name, type] : m_events.Globals().inputs)
        GetCode()->AddInput({name, static_cast<int>(type)});
    for (const auto& [name, type] : m_events.Globals().outputs)
        GetCode()->AddOutput({name, static_cast<int>(type)});
}

void CInstCodeEdit::Refresh()
{
    const int id = NewTriggerId();
    for (int in = 0; in < InputCount(); ++in)
        L2R_ReLinkAll(id, in);
}

std::string CInstCodeEdit::R2L_GetString(int, CInstReference*, int)
{
    switch (m_mode) {
    case Mode::Events: return m_events.GetHandlersText();
    // While the user types, the text is ahead of the code. It is translated only when the code is asked for.
    case Mode::Dsp: return m_pane.Editor().IsOpen() ? CompileEasyCode(m_text).text : m_assemblerText;
    case Mode::Assembler: return m_pane.Editor().IsOpen() ? m_text : m_assemblerText;
    case Mode::Untranslated: break;
    }
    return m_assemblerText;
}

// Streams

/// Code may assign to an input, and the other components that read the same source must not be affected. So it works on
/// a copy, which is fetched before the first stage that names it. One that isn't linked keeps what it was given.
void CInstCodeEdit::AllocateExtra(DataLayout& layout)
{
    m_inputCopies.clear();
    for (const CodeConnector& input : DeclaredInputs()) {
        CVar* variable = GetCode()->FindVar(input.name);
        if (!variable || !StoresInto(*GetCode(), *variable))
            continue;
        const int source = variable->GetDataOffset();
        // Linked or not, so that the layout stays the same when a selector upstream switches.
        const int copy = layout.Allocate(*this, variable->GetDataSize());
        GetCode()->PatchVar(*variable, copy);
        for (int stage = kStageInit; source != kUnlinkedOffset && stage < kStageCount; ++stage) {
            if (std::ranges::count(variable->GetReferences(), stage, &VarReference::stage) == 0)
                continue;
            m_inputCopies.push_back({stage, source, copy});
            if (stage != kStageInit)
                break;
        }
    }
}

void CInstCodeEdit::CompileStage(int id, int stage, CodeBuffer& code)
{
    for (const auto& input : Inputs())
        input->Compile(id, stage, code);
    for (const InputCopy& copy : m_inputCopies)
        if (copy.stage == stage)
            AssembleCopy(copy.from, copy.to, code);
    if (m_isLeftOut)
        return;
    code.Append(m_guards[stage].before);
    code.Append(GetCode()->Stage(stage));
    code.Append(m_guards[stage].after);
}

bool CInstCodeEdit::LeaveOut(LoopNumber endless)
{
    for (int stage = 0; stage < kStageCount && !m_isLeftOut; ++stage) {
        if (const auto offset = FindLoop(GetCode()->Stage(stage), endless)) {
            m_isLeftOut = true;
            Complain("is no longer run", Describe({"loops that never end", stage, *offset}));
            GetSynth().Redraw();
            return true;
        }
    }
    return false;
}

// Events

float CInstCodeEdit::R2L_GetFloat(int, int out)
{
    return m_events.GetEventVar(GetOutputVariable(out));
}

void CInstCodeEdit::L2R_Trigger(int, int in)
{
    if (in < std::ssize(DeclaredInputs()))
        m_events.FireTrigger(GetInputVariable(in));
}

void CInstCodeEdit::L2R_Midi(int, const MidiMessage& message, int in)
{
    m_events.FireMidiEvent(GetInputVariable(in), message.IsNoteOn()); // also at an input that the text has lost
}

void CInstCodeEdit::SendTriggerToOutput(std::string_view name)
{
    for (int out = 0; out < OutputCount(); ++out)
        if (Out(out).GetName() == name)
            Out(out).SendTrigger(NewTriggerId());
}

void CInstCodeEdit::SendMidiToOutput(std::string_view name, uint8_t status)
{
    for (int out = 0; out < OutputCount(); ++out)
        if (Out(out).GetName() == name)
            Out(out).Midi(NewTriggerId(), {.status = status, .data1 = kEventNote, .data2 = kEventVelocity});
}

void CInstCodeEdit::EndNotesWithoutKey()
{
    auto& ways = GetSynth().Service<MidiWays>();
    if (!ways.HoldsKeysFor(*this))
        ways.ReleaseKeysOf(*this);
}
