#pragma once

#include "asm/units/code_check.h"
#include "code/events/event_program.h"
#include "engine/streams/stream_component.h"
#include "model/editing/text_field.h"
#include "model/editing/text_pane.h"

/// The component in which the user writes processing as text. Its kind chooses the language.
///
/// Output 0 shows what became of the text. All other connectors are the text's declarations, by position: one that is
/// renamed or retyped keeps its links, and one that is no longer declared stays for as long as it has any.
class CInstCodeEdit final : public WithTextField<CInstDynBase2>, EventOutputs {
public:
    enum class Mode {
        Assembler,
        Untranslated, ///< the text is only kept; the code comes from an assembler text in the file
        Dsp,
        Events,
    };

    explicit CInstCodeEdit(const Placement& placement);

    /// The code, the connectors and the sound follow at once. As much of the text counts as fits its language.
    void SetCodeText(std::string text);
    bool LeaveOut(LoopNumber endless) override;
    bool PropSetValues(const StringArray& texts) override;
    StringArray PropGetValues() const override { return {m_text}; }

    Rect GetRect(float zoom) const override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void Draw(Graphics& graphics, float zoom) override;

    void Unregister() override { m_pane.Editor().End(); }
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;

    /// What is wrong with the text, if anything is.
    std::string GetHelp() const override { return m_complaint.empty() ? CInst::GetHelp() : m_complaint; }

    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    float R2L_GetFloat(int id, int out) override;
    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }
    bool CanRelink(int in) const override { return false; }
    void L2R_Trigger(int id, int in) override;
    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    void OnInputLinksChanged(int in) override;
    void OnOutputLinksChanged(int out) override;
    void L2R_ReLinkAll(int id, int in) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;

private:
    using CodeCheck = std::optional<CodeFault> (*)(const CCode&);

    static constexpr int kTextOutput = 0;

    // code_edit.cpp
    std::string FindComplaint() const;
    void ApplyCode();
    std::string TranslateDspCode();
    void UseCodeIfSound(std::unique_ptr<CCode> code, CodeCheck check);
    std::string Describe(const CodeFault& fault) const;
    void Complain(const char* consequence, std::string complaint);
    std::string Introduce() const;
    void UseEventCode(std::string_view text);
    void SendTriggerToOutput(std::string_view name) override;
    void SendMidiToOutput(std::string_view name, uint8_t status) override;
    void EndNotesWithoutKey() override;
    void AllocateExtra(DataLayout& layout) override;
    void CompileStage(int id, int stage, CodeBuffer& code) override;

    // code_edit_body.cpp
    RectF GetField() const override;
    std::vector<Colour> ColourCode(std::string_view text) const;
    void DrawComplaint(Graphics& graphics, float zoom);
    void Warn(const std::string& complaint) const;
    void OpenEditor(std::optional<Point> caret) override;
    void OnTextChanged(const std::string& text);

    // code_edit_connectors.cpp
    std::span<const CodeConnector> DeclaredInputs() const;
    std::span<const CodeConnector> DeclaredOutputs() const; ///< from output 1 on
    std::string GetInputVariable(int in) const override;
    std::string GetOutputVariable(int out) const override;
    ConnectorType DeclaredType(const CInstInput& input) const override;
    ConnectorType DeclaredType(const CInstOutput& output) const override;
    void RebuildConnectors();
    void GrowTo(int inputs, int outputs);
    void DropSurplusInputs();
    void DropSurplusOutputs();
    void NameConnectors();
    void ArrangeConnectors();

    // code_edit_record.cpp
    void ThrowIfUnfitForExport() const;
    std::string TranslationToStore(bool withTexts) const;

    /// An input that the code assigns to, and a place of its own that it has for it.
    struct InputCopy {
        int stage;
        int from, to;
    };

    const Mode m_mode;
    std::string m_text;
    std::string m_assemblerText;
    std::string m_complaint;  ///< what is wrong with the text, after its line; empty if nothing is
    bool m_isLeftOut = false; ///< because it never ended
    StageGuards m_guards;     ///< for machine code that a user wrote
    std::vector<InputCopy> m_inputCopies;
    EventProgram m_events{*this};
    Size m_editSize{20, 18};
    TextPane m_pane{*this, [this](std::string_view text) { return ColourCode(text); }};
};
