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

/// In lower case and in the catalogue's spelling, without the little words, which say little.
std::string PhraseOf(std::string_view text)
{
    std::string phrase = ToLower(text) + ' ';
    for (const auto& [variant, usual] : {std::pair{"color", "colour"},
                                         {"aliz", "alis"}, // as in "equalizer"
                                         {"alyz", "alys"}, // as in "analyzer"
                                         {"plug-", "plug"},
                                         {"low frequency oscillator", "lfo"},
                                         {" to ", " "},
                                         {" a ", " "}})
        phrase = ReplaceAll(phrase, variant, usual);
    return phrase;
}

/// The words of a text in lower case.
std::vector<std::string_view> WordsOf(std::string_view lowerCase)
{
    constexpr std::string_view kBetween = " \n.,:;()/\"-";
    std::vector<std::string_view> words;
    for (size_t start; (start = lowerCase.find_first_not_of(kBetween)) != lowerCase.npos;) {
        lowerCase.remove_prefix(start);
        words.push_back(lowerCase.substr(0, lowerCase.find_first_of(kBetween)));
        lowerCase.remove_prefix(words.back().size());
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

bool HasWord(std::string_view lowerCase, std::string_view word)
{
    return std::ranges::count(WordsOf(lowerCase), StemOf(word), StemOf);
}

/// Also while the word is still being typed.
bool HasStart(std::string_view text, std::string_view word)
{
    const std::string phrase = PhraseOf(text);
    return std::ranges::any_of(
        WordsOf(phrase), [&](std::string_view each) { return each.starts_with(word) || StemOf(each) == StemOf(word); });
}

/// "box" in "MsgBox", but not "meter" in "Parameter".
bool HasPart(std::string_view text, std::string_view word)
{
    for (size_t at = 0; at < text.size(); ++at)
        if ((at == 0 || (text[at] >= 'A' && text[at] <= 'Z')) && ToLower(text.substr(at)).starts_with(word))
            return true;
    return false;
}

/// Where a word was found, from the best place to the worst. A phrase ranks as its words do on average.
enum Rank { kMeant, kInTitle = 8, kSubject = 17, kWithinTitle, kStartMeant, kInHelp, kNotFound = 30 };
/// By how much a phrase's finds may rank behind the best of them.
constexpr int kSlack = 5;

int RankOfWord(std::string_view word, const CSymbol& symbol)
{
    bool isStartMeant = false;
    for (const EverydayWords& each : GetEverydayWords())
        if (const auto kind = std::ranges::find(each.kinds, symbol.GetKind()); kind != each.kinds.end()) {
            if (HasWord(each.words, word))
                return kMeant + (kind - each.kinds.begin());
            isStartMeant |= HasStart(each.words, word);
        }

    const std::string title = TitleOf(symbol);
    const auto shelf = std::ranges::find_if(kShelves, [&](const Shelf& each) { return IsOn(each, symbol); });
    const std::pair<bool, Rank> places[] = {
        {HasStart(title, word), kInTitle},
        {shelf != std::end(kShelves) && HasStart(shelf->title, word), kSubject},
        {HasPart(title, word) || HasPart(symbol.GetName(), word), kWithinTitle},
        {isStartMeant, kStartMeant},
        {HasStart(symbol.GetHelp(), word), kInHelp},
        {true, kNotFound},
    };
    return std::ranges::find(places, true, &std::pair<bool, Rank>::first)->second;
}

/// Where a component comes in the list. What stands first here decides first, and false comes before true.
struct Place {
    bool isSuperseded;
    bool isUnlikely;
    bool isCalledOtherwise;
    int rank;
    bool isNotBasic;
    bool beginsOtherwise;
    bool isUnreleased;
    size_t titleLength;

    auto operator<=>(const Place&) const = default;
};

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
    const std::string phrase = PhraseOf(query);
    const std::vector<std::string_view> words = WordsOf(phrase);
    const std::span<const CSymbol* const> all = GetAllSymbols();
    std::vector<int> ranks(all.size()), ranksOfWord(all.size());
    int total = 0;
    for (const std::string_view word : words) {
        std::ranges::transform(all, ranksOfWord.begin(), [&](auto* symbol) { return RankOfWord(word, *symbol); });
        // The more of them have a word, the less it says. One that none has says nothing.
        const size_t having = all.size() - std::ranges::count(ranksOfWord, kNotFound);
        const int weight = having > 0 ? std::bit_width(all.size() / having) : 0;
        for (size_t index = 0; index < all.size(); ++index)
            ranks[index] += weight * ranksOfWord[index];
        total += weight;
    }
    int best = kNotFound * total;
    std::multimap<Place, const CSymbol*> found;
    for (size_t index = 0; const CSymbol* symbol : all) {
        const int rank = ranks[index++];
        const bool hasNone = !words.empty() && rank == kNotFound * total;
        if (hasNone || symbol->GetClassName().empty() || std::ranges::count(kNotOffered, symbol->GetKind()))
            continue;
        const bool isReleased = symbol->HasTag(Tag::Released);
        const std::string title = TitleOf(*symbol), name = PhraseOf(title);
        const bool beginsSo = name.starts_with(Trim(phrase));
        // Several words with which a name begins aren't typed by chance.
        const bool isNamed = words.size() > 1 ? beginsSo : isReleased && WordsOf(name) == words;
        best = isReleased ? std::min(best, rank) : best;
        const auto isMeantBy = [symbol](std::string_view word) { return RankOfWord(word, *symbol) < kInTitle; };
        found.emplace(Place{.isSuperseded = symbol->HasTag(Tag::Superseded),
                            .isUnlikely = !isReleased && !isNamed && std::ranges::none_of(words, isMeantBy),
                            .isCalledOtherwise = !isNamed,
                            .rank = rank,
                            .isNotBasic = std::ranges::count(kBasics, symbol->GetKind()) == 0,
                            .beginsOtherwise = !beginsSo,
                            .isUnreleased = !isReleased,
                            .titleLength = title.size()},
                      symbol);
    }
    Symbols symbols;
    for (const auto& [place, symbol] : found)
        if (words.size() < 2 || place.rank <= best + kSlack * total)
            symbols.push_back(symbol);
    return symbols;
}

std::string_view FindRemark(std::string_view query, const CSymbol& first)
{
    const std::string phrase = PhraseOf(query);
    for (const EverydayWords& each : GetEverydayWords())
        if (std::ranges::count(each.kinds, first.GetKind()) > 0 &&
            std::ranges::any_of(WordsOf(phrase), [&](std::string_view word) { return HasWord(each.words, word); }))
            return each.remark;
    return {};
}
