// From the text to code, and that code's part in streams and events.

#include "code/code_edit.h"

#include "asm/assembler.h"
#include "asm/units/code_check.h"
#include "catalogue/kinds.h"
#include "code/dsp/compiler.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"
#include "platform/messages.h"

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

std::string Translate(std::string_view text, DspOptions options)
{
    DspTranslation translation = CompileEasyCode(text, options);
    if (translation.refusal)
        ShowMessage(*translation.refusal);
    return std::move(translation.text);
}

} // namespace

CInstCodeEdit::CInstCodeEdit(const Placement& placement) : WithTextField(placement), m_mode(ModeOf(GetKind()))
{
    SetCode(std::make_unique<CCode>());
    QueueAfterLoad();
}

void CInstCodeEdit::SetCodeText(std::string text)
{
    m_text = std::move(text);
    ApplyCode(DspOptions::Current());
    if (const auto doubt = m_mode == Mode::Assembler ? DoubtStack(*GetCode()) : std::nullopt)
        ShowMessage("The code of a code component is run, but it may have " + *doubt + ".");
    RebuildConnectors();
    GetSynth().ResetVoices(); // before anybody hears of it: a new voice would start from the old code's variables
    Out(kTextOutput).SendTrigger(NewTriggerId());
    GetSynth().Redraw();
}

bool CInstCodeEdit::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        SetCodeText(texts.front());
    return true;
}

void CInstCodeEdit::ApplyCode(DspOptions options)
{
    switch (m_mode) {
    case Mode::Assembler: m_assemblerText = m_text; [[fallthrough]];
    case Mode::Untranslated: return UseCodeIfSound(AssembleAsmCode(m_assemblerText).code, CheckStack);
    case Mode::Dsp: m_assemblerText = Translate(m_text, options); return SetCode(AssembleAsmCode(m_assemblerText).code);
    case Mode::Events: return UseEventCode(m_text);
    }
}

/// Code that fails the check leaves its connectors behind, so that their links stay.
void CInstCodeEdit::UseCodeIfSound(std::unique_ptr<CCode> code, CodeCheck check)
{
    const std::optional<std::string> fault = check(*code);
    if (!fault)
        return SetCode(std::move(code));

    ShowMessage("The code of a code component will not be run: it has " + *fault + ".");
    SetCode(std::make_unique<CCode>());
    for (const CodeConnector& input : code->Inputs())
        GetCode()->AddInput(input);
    for (const CodeConnector& output : code->Outputs())
        GetCode()->AddOutput(output);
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
    Out(kTextOutput).SendTrigger(NewTriggerId());
}

std::string CInstCodeEdit::R2L_GetString(int, CInstReference*, int)
{
    switch (m_mode) {
    case Mode::Events: return m_events.GetHandlersText();
    // While the user types, the text is ahead of the code. It is translated only for those who ask.
    case Mode::Dsp:
        return m_pane.Editor().IsOpen() ? CompileEasyCode(m_text, DspOptions::Current()).text : m_assemblerText;
    case Mode::Assembler: return m_pane.Editor().IsOpen() ? m_text : m_assemblerText;
    case Mode::Untranslated: break;
    }
    return m_assemblerText;
}

// Streams

/// Code may assign to an input. An unlinked one must then not be the zero that all other unlinked inputs read.
void CInstCodeEdit::AllocateExtra(DataLayout& layout)
{
    for (const CodeConnector& input : DeclaredInputs()) {
        CVar* variable = GetCode()->FindVar(input.name);
        if (!variable)
            continue;
        // Linked or not, so that the layout stays the same when a selector upstream switches.
        const int ownSlot = layout.Allocate(*this, variable->GetDataSize());
        if (variable->GetDataOffset() == kUnlinkedOffset)
            GetCode()->PatchVar(*variable, ownSlot);
    }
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
    if (in < std::ssize(DeclaredInputs()))
        m_events.FireMidiEvent(GetInputVariable(in), message.status);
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
