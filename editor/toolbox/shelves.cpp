#include "editor/toolbox/shelves.h"

#include "catalogue/everyday_words.h"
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

constexpr std::string_view kBetweenWords = " \n.,:;()/\"";

/// In lower case.
std::vector<std::string> WordsOf(std::string_view text)
{
    std::vector<std::string> words;
    for (size_t start; (start = text.find_first_not_of(kBetweenWords)) != text.npos;) {
        text.remove_prefix(start);
        words.push_back(ToLower(text.substr(0, text.find_first_of(kBetweenWords))));
        text.remove_prefix(words.back().size());
    }
    return words;
}

/// The same for "multiply", "multiplies", "multiplier" and "multiplying".
std::string_view StemOf(std::string_view word)
{
    constexpr size_t kShortest = 4;
    for (const std::string_view ending : {"s", "ing", "er", "ed", "e", "i", "y"})
        if (word.ends_with(ending) && word.size() >= kShortest + ending.size())
            word.remove_suffix(ending.size());
    return word;
}

bool HasWord(std::string_view text, std::string_view word)
{
    return std::ranges::any_of(WordsOf(text), [&](const std::string& each) { return StemOf(each) == StemOf(word); });
}

/// Also while the word is still being typed.
bool HasStart(std::string_view text, std::string_view word)
{
    return HasWord(text, word) ||
           std::ranges::any_of(WordsOf(text), [&](const std::string& each) { return each.starts_with(word); });
}

/// Where a word was found, from the best place to the worst.
enum Rank { kMeant, kTitle = 10, kInTitle, kSubject, kWithinTitle, kStartMeant, kInHelp, kNotFound = 1000 };

int RankOfWord(const std::string& word, const CSymbol& symbol)
{
    bool isStartMeant = false;
    for (const EverydayWords& each : GetEverydayWords())
        if (const auto kind = std::ranges::find(each.kinds, symbol.GetKind()); kind != each.kinds.end()) {
            if (HasWord(each.words, word))
                return kMeant + (kind - each.kinds.begin());
            isStartMeant |= HasStart(each.words, word);
        }

    const std::string title = ToLower(TitleOf(symbol)), caption = ToLower(symbol.GetName());
    const auto shelf = std::ranges::find_if(kShelves, [&](const Shelf& each) { return IsOn(each, symbol); });
    const std::pair<bool, Rank> places[] = {
        {title == word, kTitle},
        {HasStart(title, word), kInTitle},
        {shelf != std::end(kShelves) && HasStart(shelf->title, word), kSubject},
        {(title + ' ' + caption).find(word) != title.npos, kWithinTitle},
        {isStartMeant, kStartMeant},
        {HasStart(symbol.GetHelp(), word), kInHelp},
        {true, kNotFound},
    };
    return std::ranges::find(places, true, &std::pair<bool, Rank>::first)->second;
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

Symbols SearchKinds(std::string_view query)
{
    const std::vector<std::string> words = WordsOf(query);
    std::multimap<std::tuple<bool, bool, int, bool, size_t>, const CSymbol*> found;
    for (const CSymbol* symbol : GetAllSymbols()) {
        const bool isOffered = !symbol->GetClassName().empty() && !std::ranges::count(kNotOffered, symbol->GetKind());
        int rank = isOffered ? 0 : kNotFound;
        for (const std::string& word : words)
            rank += RankOfWord(word, *symbol);
        const bool isTrusted = symbol->HasTag(Tag::Released) || rank < kTitle;
        if (rank < kNotFound)
            found.emplace(std::tuple(symbol->HasTag(Tag::Superseded), !isTrusted, rank,
                                     std::ranges::count(kBasics, symbol->GetKind()) == 0, TitleOf(*symbol).size()),
                          symbol);
    }
    Symbols symbols;
    std::ranges::copy(found | std::views::values, std::back_inserter(symbols));
    return symbols;
}

std::string_view FindRemark(std::string_view query)
{
    const std::vector<std::string> words = WordsOf(query);
    for (const EverydayWords& each : GetEverydayWords())
        if (std::ranges::all_of(words, [&](const std::string& word) { return HasWord(each.words, word); }))
            return each.remark;
    return {};
}
