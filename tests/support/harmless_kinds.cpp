#include "support/harmless_kinds.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"

#include <algorithm>

namespace {

using enum Kind;

// clang-format off
constexpr Kind kLeftOut[] = {
    CustomDialog, HtmlDialog, FileDialog, ColourDialog, MessageBox, Sleep, // these wait,
    SaveWave, BitmapSave, PresetTextFile, TextSave, FindFiles,             // these go to files,
    ShellExecute, WebUrl, Database, VstPlugin, NativePlugin,               // these to other programs,
    Settings, Developer, Crash,                                            // and these change ours
};
// clang-format on

std::vector<Kind> Collect()
{
    std::vector<Kind> kinds;
    for (const CSymbol* symbol : GetAllSymbols())
        if (!symbol->GetClassName().empty() && std::ranges::count(kLeftOut, symbol->GetKind()) == 0)
            kinds.push_back(symbol->GetKind());
    return kinds;
}

} // namespace

std::span<const Kind> HarmlessKinds()
{
    static const std::vector<Kind> kinds = Collect();
    return kinds;
}
