#include "code/dsp/compiler.h"

#include "code/dsp/reader.h"
#include "code/dsp/translator.h"
#include "code/dsp/variables.h"

DspTranslation CompileEasyCode(std::string_view text)
{
    std::optional<DspVariables> variables;
    std::optional<DspTranslator> translator;
    DspTranslation translation{ReadDspCode(text, [&](const DspDeclarations& declarations) -> DspTranslator& {
        return translator.emplace(variables.emplace(declarations));
    })};
    const std::string code = translator->CodeText();

    const auto refuse = [&](std::string_view word, const char* reason) {
        if (!word.empty() && !translation.refusal)
            translation.refusal = TextStop::At(text, word.data() - text.data(), reason);
    };
    refuse(variables->ArrayTooMany(), "there is no room for this array: all together have 4,194,304 elements at most");
    refuse(translator->EndlessLoop(), "this loop would take longer than an audio buffer lasts");
    translation.text = translation.refusal ? variables->ConnectorText() : variables->DeclarationText() + code;
    return translation;
}
