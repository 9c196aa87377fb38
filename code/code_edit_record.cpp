// The code component's record. It holds the text, its translation and the machine code; an exported module, only the
// last. Wherever there is a text, the code is built from it again and the stored code is not used.

#include "code/code_edit.h"

#include "asm/assembler.h"
#include "asm/units/code_check.h"
#include "code/dsp/compiler.h"
#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace {

// The first versions that have:
constexpr int kVersionWithBody = 7;
constexpr int kVersionWithCode = 25;
constexpr int kVersionWithTranslation = 71;
constexpr int kVersionWithSse2Flag = 73;
constexpr int kVersionWithAlternateCode = 86;

/// In grid squares; twice what the most connectors need.
constexpr int kLongestSide = 1024;

std::unique_ptr<CCode> ReadCodeIfPresent(ArchiveReader& archive, int version)
{
    if (!archive.ReadBool())
        return nullptr;
    auto code = std::make_unique<CCode>();
    code->Load(archive, version);
    return code;
}

int ReadSide(ArchiveReader& archive)
{
    return std::clamp(TruncateToInt(archive.ReadFloat()), 1, kLongestSide);
}

/// A schematic must sound as it did when it was saved, whatever this user has chosen for "Display exact floats".
DspOptions OptionsOfTheAuthor(std::string_view text, std::string_view translation, bool sse2)
{
    DspOptions options = DspOptions::Current();
    if (CompileEasyCode(text, {.exactFloats = !options.exactFloats, .sse2 = sse2}).text == translation)
        options.exactFloats = !options.exactFloats;
    return options;
}

/// Better now than when somebody else opens the module.
void ThrowIfUnfitForExport(const CCode& code)
{
    if (!code.FitsRecord())
        throw ArchiveError("The code of a code component is too large to be exported.");
    if (const std::optional<std::string> fault = CheckStoredCode(code))
        throw ArchiveError("The code of a code component cannot be exported: it has " + *fault + ".");
}

} // namespace

void CInstCodeEdit::SaveExtra(ArchiveWriter& archive)
{
    const bool withTexts = !GetSynth().IsTransferring();
    if (!withTexts)
        ThrowIfUnfitForExport(*GetCode());

    archive.WriteBool(true);
    GetCode()->Save(archive);
    if (withTexts)
        archive.WriteText(m_text);
    archive.WriteFloat(m_editSize.width);
    archive.WriteFloat(m_editSize.height);
    archive.WriteU8(InputCount());
    archive.WriteU8(OutputCount() - 1);
    archive.WriteText(TranslationToStore());

    // An export may carry the same code a second time, for processors of the other sort.
    const bool sse2 = DspOptions::Current().sse2;
    const bool withAlternate =
        m_mode == Mode::Dsp && !m_text.empty() && GetSynth().IsExporting() && GetAppSettings().saveSseWithPlugin;
    archive.WriteBool(sse2);
    archive.WriteBool(withAlternate);
    if (withAlternate) {
        DspOptions options = OptionsOfTheAuthor(m_text, m_assemblerText, sse2);
        options.sse2 = !sse2;
        AssembleAsmCode(CompileEasyCode(m_text, options).text).code->Save(archive);
    }
}

/// Event code has no machine code to stand in for its text, so where that is left out, its handlers go here.
std::string CInstCodeEdit::TranslationToStore() const
{
    const bool withTexts = !GetSynth().IsTransferring();
    if (m_mode == Mode::Events && (!withTexts || m_text.empty()))
        return m_events.GetBareText();
    return withTexts ? m_assemblerText : "";
}

void CInstCodeEdit::LoadExtra(ArchiveReader& archive, int version)
{
    const bool withTexts = !GetSynth().IsTransferring();
    std::unique_ptr<CCode> stored = version >= kVersionWithCode ? ReadCodeIfPresent(archive, version) : nullptr;
    m_text = withTexts ? archive.ReadText() : "";
    if (version >= kVersionWithBody) {
        m_editSize = {ReadSide(archive), ReadSide(archive)};
        // Also those that are no longer declared: the links that follow in the file find them by their index.
        const int inputs = archive.ReadU8();
        GrowTo(inputs, archive.ReadU8() + 1);
    }
    const std::string translation = version >= kVersionWithTranslation ? archive.ReadText() : "";
    const bool savedWithSse2 = version >= kVersionWithSse2Flag && archive.ReadBool();
    if (version >= kVersionWithAlternateCode) {
        std::unique_ptr<CCode> alternate = ReadCodeIfPresent(archive, version);
        if (alternate && savedWithSse2 != DspOptions::Current().sse2)
            stored = std::move(alternate);
    }

    m_assemblerText = withTexts && m_mode == Mode::Untranslated ? translation : "";
    if (m_mode == Mode::Events && m_text.empty() && !translation.empty())
        UseEventCode(translation);
    else if (stored && (m_mode == Mode::Untranslated ? m_assemblerText : m_text).empty())
        UseCodeIfSound(std::move(stored), CheckStoredCode);
    else
        ApplyCode(m_mode == Mode::Dsp ? OptionsOfTheAuthor(m_text, translation, savedWithSse2) : DspOptions{});
    GrowTo(DeclaredInputs().size(), DeclaredOutputs().size() + 1);
    NameConnectors();
}
