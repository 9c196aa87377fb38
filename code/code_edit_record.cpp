// The code component's record. It holds the text, its translation and the machine code; an exported module, only the
// last. Wherever there is a text, the code is built from it again and the stored code is not used.

#include "code/code_edit.h"

#include "model/file/record_context.h"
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

} // namespace

void CInstCodeEdit::SaveExtra(ArchiveWriter& archive)
{
    const bool withTexts = !IsFor(RecordContext::Purpose::Export, archive);
    if (!withTexts)
        ThrowIfUnfitForExport();

    archive.WriteBool(true);
    GetCode()->Save(archive);
    if (withTexts)
        archive.WriteText(m_text);
    archive.WriteFloat(m_editSize.width);
    archive.WriteFloat(m_editSize.height);
    archive.WriteU8(InputCount());
    archive.WriteU8(OutputCount() - 1);
    archive.WriteText(TranslationToStore(withTexts));

    archive.WriteBool(true);  // for a processor with SSE2, as each is that runs this program
    archive.WriteBool(false); // there is no second code for any other
}

/// Better now than when another user opens the module.
void CInstCodeEdit::ThrowIfUnfitForExport() const
{
    if (!GetCode()->FitsRecord())
        throw ArchiveError(Introduce() + " is too large to be exported.");
    if (const std::optional<CodeFault> fault = CheckStoredCode(*GetCode()))
        throw ArchiveError(Introduce() + " can't be exported: " + Describe(*fault) + ".");
}

/// Event code has no machine code to stand in for its text, so where that is left out, its handlers go here.
std::string CInstCodeEdit::TranslationToStore(bool withTexts) const
{
    if (m_mode == Mode::Events && (!withTexts || m_text.empty()))
        return m_events.GetBareText();
    return withTexts ? m_assemblerText : "";
}

void CInstCodeEdit::LoadExtra(ArchiveReader& archive, int version)
{
    const bool withTexts = !IsFor(RecordContext::Purpose::Export, archive);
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
        if (alternate && !savedWithSse2)
            stored = std::move(alternate);
    }

    m_assemblerText = withTexts && m_mode == Mode::Untranslated ? translation : "";
    if (m_mode == Mode::Events && m_text.empty() && !translation.empty())
        UseEventCode(translation);
    else if (stored && (m_mode == Mode::Untranslated ? m_assemblerText : m_text).empty())
        UseCodeIfSound(std::move(stored), CheckStoredCode);
    else
        ApplyCode();
    GrowTo(DeclaredInputs().size(), DeclaredOutputs().size() + 1);
    NameConnectors();
}
