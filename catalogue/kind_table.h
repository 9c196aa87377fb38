/// kinds.def as a table that can be read while compiling. For use inside the catalogue: others ask a `CSymbol`.
#pragma once

#include "catalogue/body.h"
#include "catalogue/kinds.h"
#include "catalogue/pin.h"
#include "catalogue/tag.h"

#include <vector>

/// One line of kinds.def.
struct KindRow {
    Kind kind;
    std::string_view identifier;
    std::string_view displayName;
    std::string_view className;
    std::string_view tags;
    Body body;
    std::string_view pins;

    /// With their types and labels only. A type that does not exist reads as None.
    constexpr std::vector<Pin> Inputs() const { return ReadPins(pins.substr(0, pins.find(kArrow))); }
    constexpr std::vector<Pin> Outputs() const
    {
        std::string_view rest = pins;
        TakeUpTo(kArrow, rest);
        return ReadPins(rest);
    }

    /// Nothing when one of the words is no tag.
    constexpr std::optional<TagSet> Tags() const
    {
        TagSet set;
        for (std::string_view rest = tags; !rest.empty();) {
            const std::optional<Tag> tag = FindTag(TakeUpTo(" ", rest));
            if (!tag)
                return std::nullopt;
            set.Add(*tag);
        }
        return set;
    }

private:
    static constexpr std::string_view kArrow = "->";

    static constexpr std::vector<Pin> ReadPins(std::string_view list)
    {
        std::vector<Pin> read;
        while (!list.empty()) {
            std::string_view entry = TakeUpTo(",", list);
            const ConnectorType type = FindConnTypeName(TakeUpTo(":", entry));
            read.push_back({.type = type, .label = entry});
        }
        return read;
    }

    /// Takes the text before the first separator, or all of it, off `rest` and answers it without blanks around it.
    static constexpr std::string_view TakeUpTo(std::string_view separator, std::string_view& rest)
    {
        const size_t end = rest.find(separator);
        std::string_view taken = rest.substr(0, end);
        rest.remove_prefix(end == rest.npos ? rest.size() : end + separator.size());
        while (taken.starts_with(' '))
            taken.remove_prefix(1);
        while (taken.ends_with(' '))
            taken.remove_suffix(1);
        return taken;
    }
};

inline constexpr KindRow kKindTable[] = {
#define KIND(number, identifier, displayName, className, tags, body, pins)                                             \
    {Kind::identifier, #identifier, displayName, #className, tags, bodies::body, pins},
#include "catalogue/kinds.def"
#undef KIND
};
