/*
 * Prints the catalogue of component kinds, one line for each, or a single kind with its tags, help
 * and pins. A kind is looked up by number, identifier or display name, and a word that fits none
 * of them throws.
 */
#include "command.h"

#include "catalogue/symbol.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <iomanip>
#include <iostream>

namespace {

void PrintLine(const CSymbol& symbol)
{
    // The dash keeps the column from being blank for a symbol without a class name.
    const std::string_view className = symbol.GetClassName().empty() ? "-" : symbol.GetClassName();
    // A width holds for the next item only, but right and left stay in force, so both are set anew
    // on each line.
    std::cout << std::right << std::setw(3) << static_cast<int>(symbol.GetKind()) << "  " << std::left << std::setw(26)
              << symbol.GetIdentifier() << std::setw(29) << className << symbol.GetDisplayName() << '\n';
}

// A template, so that inputs and outputs may be declared by different types, as long as each
// element can be read as a Pin.
template <typename Declaration>
void PrintPins(std::string_view side, std::span<const Declaration> pins)
{
    for (int index = 0; const Pin& pin : pins)
        std::cout << std::left << std::setw(4) << side << std::setw(4) << index++ << std::setw(15)
                  << GetConnTypeName(pin.type) << std::setw(9) << pin.label << pin.text << '\n';
}

void PrintWhole(const CSymbol& symbol)
{
    PrintLine(symbol);
    std::cout << "name    " << symbol.GetName() << '\n';
    std::cout << "tags    " << symbol.GetTags() << '\n';
    // Further lines of the help are indented by eight, the width of the label in front of the
    // first.
    std::cout << "help    " << ReplaceAll(symbol.GetHelp(), "\n", "\n        ") << '\n';
    PrintPins("in", symbol.GetInputs());
    PrintPins("out", symbol.GetOutputs());
}

const CSymbol& Find(const std::string& word)
{
    // Empty when the word isn't a number, and then equal to no kind's number.
    const std::optional<int> number = ParseInt(word);
    for (const CSymbol* symbol : GetAllSymbols())
        if (number == static_cast<int>(symbol->GetKind()) || word == symbol->GetIdentifier())
            return *symbol;
    // A second pass, so that a number or an exact identifier anywhere in the catalogue goes before
    // a display name, which is compared without regard to case.
    for (const CSymbol* symbol : GetAllSymbols())
        if (ToLower(word) == ToLower(symbol->GetDisplayName()))
            return *symbol;
    throw std::runtime_error("There is no kind " + word);
}

void Run(Arguments& arguments)
{
    const std::optional<std::string> kind = arguments.OptionalOperand();
    arguments.End();

    if (kind)
        PrintWhole(Find(*kind));
    else
        for (const CSymbol* symbol : GetAllSymbols())
            PrintLine(*symbol);
}

const Command command("kinds", "[KIND]", "lists all kinds of components, or shows one, by number or name", Run);

} // namespace
