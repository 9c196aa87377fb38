#include "editor/toolbox/shelves.h"

#include "catalogue/kinds.h"
#include "editor/window/tooltips.h"
#include "platform/text/text.h"

namespace {

constexpr Kind kBasics[] = {
    Kind::Sine,         Kind::Sawtooth,     Kind::Float,       Kind::ModuleOutput, Kind::StreamMultiply,
    Kind::BiquadFilter, Kind::Adsr,         Kind::PitchToFreq, Kind::Code,         Kind::ModuleInput,
    Kind::MidiToVoices, Kind::VoicesToPoly, Kind::PolyToMono,  Kind::Module,       Kind::TextBox,
};

// clang-format off
const Shelf kShelves[] = {
    {"Basics",      {}},
    {"Oscillators", {Tag::Oscillator, Tag::Lfo}},
    {"Filters",     {Tag::Filter}},
    {"Envelopes",   {Tag::Envelope}},
    {"Effects",     {Tag::Effect, Tag::Delay, Tag::Modifier}},
    {"Waves",       {Tag::Wave}},
    {"MIDI",        {Tag::Midi}},
    {"Devices",     {Tag::External}},
    {"Elements",    {Tag::Element, Tag::Edit, Tag::Control, Tag::Slider, Tag::Code}},
    {"Maths",       {Tag::Maths}},
    {"Compare",     {Tag::Compare}},
    {"Convert",     {Tag::Convert}},
    {"Flow",        {Tag::Flow}},
    {"Arrays",      {Tag::Array}},
    {"Analysis",    {Tag::Analysis, Tag::Display}},
    {"Panel",       {Tag::Gui}},
    {"Bitmaps",     {Tag::Bitmap}},
    {"Plug-in",     {Tag::Vst}},
    {"System",      {Tag::System}},
    {"Other",       {Tag::Other}},
};
// clang-format on

bool IsOn(const Shelf& shelf, const CSymbol& symbol)
{
    return std::ranges::any_of(shelf.tags, [&](Tag tag) { return symbol.HasTag(tag); });
}

/// Only for old files: the first doesn't translate what is typed into it, and the second delays nothing.
constexpr Kind kNotOffered[] = {Kind::CodeGraphEdit, Kind::StreamDelay};

constexpr int kNotFound = 1000;

/// The lower the better.
int RankOfWord(const std::string& word, const CSymbol& symbol)
{
    const auto padded = [](std::string_view text) { return ' ' + ToLower(text) + ' '; };
    const std::string title = padded(TitleOf(symbol)), caption = padded(symbol.GetName());
    const auto shelf = std::ranges::find_if(kShelves, [&](const Shelf& each) { return IsOn(each, symbol); });
    const bool hits[] = {
        title == padded(word),
        title.find(' ' + word) != title.npos,
        shelf != std::end(kShelves) && ToLower(shelf->title).starts_with(word),
        (title + caption).find(word) != title.npos,
        padded(symbol.GetHelp()).find(word) != title.npos,
    };
    const bool* best = std::ranges::find(hits, true);
    return best == std::end(hits) ? kNotFound : best - hits;
}

} // namespace

Symbols Shelf::List() const
{
    Symbols symbols;
    if (tags.empty()) {
        for (const Kind kind : kBasics)
            symbols.push_back(GetSymbol(kind));
        return symbols;
    }
    std::ranges::copy_if(GetAllSymbols(), std::back_inserter(symbols),
                         [&](const CSymbol* symbol) { return symbol->HasTag(Tag::Released) && IsOn(*this, *symbol); });
    std::ranges::stable_sort(symbols, {}, [](const CSymbol* symbol) { return ToLower(TitleOf(*symbol)); });
    return symbols;
}

std::span<const Shelf> GetShelves()
{
    return kShelves;
}

Symbols SearchKinds(std::string_view words)
{
    const std::string phrase = ToLower(Trim(words));
    std::multimap<std::tuple<bool, bool, int, bool, size_t>, const CSymbol*> found;
    for (const CSymbol* symbol : GetAllSymbols()) {
        const bool isOffered = !symbol->GetClassName().empty() && !std::ranges::count(kNotOffered, symbol->GetKind());
        int rank = isOffered ? 0 : kNotFound;
        for (const std::string& word : SplitString(phrase, " "))
            rank += RankOfWord(word, *symbol);
        const std::string title = ToLower(TitleOf(*symbol));
        if (rank < kNotFound)
            found.emplace(std::tuple(title != phrase, !symbol->HasTag(Tag::Released), rank,
                                     std::ranges::count(kBasics, symbol->GetKind()) == 0, title.size()),
                          symbol);
    }
    Symbols symbols;
    std::ranges::copy(found | std::views::values, std::back_inserter(symbols));
    return symbols;
}
