#include "code/dsp/compiler.h"

#include "code/dsp/reader.h"
#include "code/dsp/translator.h"
#include "code/dsp/variables.h"
#include "platform/text/text.h"

namespace {

/// 64 MB of data block.
constexpr int64_t kMostArrayElements = 4 << 20;

// The user interface waits for the engine lock, so code that can never finish a buffer in time freezes the program.
// Only what is out of reach for any processor is refused: this is four instructions a cycle at 5.5 GHz and 44.1 kHz.
constexpr int64_t kMostInstructionsPerSample = 500'000;
constexpr int64_t kMostInstructionsAtStart = 512 * kMostInstructionsPerSample;

std::optional<std::string> Refusal(const DspVariables& variables, DspTranslator::LoopWork loops)
{
    if (variables.ArrayElementCount() > kMostArrayElements)
        return Format("The code was not compiled: its arrays have %ld elements, and there is room for %ld.",
                      variables.ArrayElementCount(), kMostArrayElements);
    if (loops.perSample > kMostInstructionsPerSample || loops.atStart > kMostInstructionsAtStart)
        return "The code was not compiled: its loops would take longer than an audio buffer lasts.";
    return std::nullopt;
}

} // namespace

DspTranslation CompileEasyCode(std::string_view text, DspOptions options)
{
    DspDeclarations declarations;
    const std::string_view body = ReadDspDeclarations(text, declarations);

    DspVariables variables(declarations, options);
    DspTranslator translator(variables, options);
    const std::string_view rest = ReadDspBody(body, declarations, translator);
    const std::string code = translator.CodeText();

    DspTranslation translation;
    if (!rest.empty())
        translation.stop = TextStop::At(text, text.size() - rest.size());
    translation.refusal = Refusal(variables, translator.Loops());
    translation.text = translation.refusal ? variables.ConnectorText() : variables.DeclarationText() + code;
    return translation;
}
