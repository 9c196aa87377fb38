#pragma once

#include "catalogue/kinds.h"
#include "model/module/module.h"
#include "platform/files/archive.h"

/// Recipes write schematics in C++: for the examples, the built-in modules and the tests.
///
///     Recipe tone(synth);
///     const auto pitch = tone.Add(Kind::Float, {4, 4}, "Pitch").Holding(440);
///
///     Recipe through = tone.Module({24, 4}, "Through");
///     through.Input(ConnectorType::Float, {4, 4}, "Hertz") >> through.Output(ConnectorType::Float, {24, 4});
///
///     pitch >> through["Hertz"] >> tone.Output(ConnectorType::Float, {40, 4});
///     tone.Finish();
///
/// Each step acts on the living schematic at once, as the user's edit would. One that can't be done throws.

class RecipeError : public std::logic_error {
public:
    using logic_error::logic_error;
};

struct LinkEnd;

/// One component of a recipe: a handle, cheap to copy.
class Ingredient {
public:
    explicit Ingredient(CInst& inst) : m_inst(&inst) {}

    CInst& operator*() const { return *m_inst; }
    CInst* operator->() const { return m_inst; }

    /// The component as its own class.
    template <class T>
    T& As() const
    {
        if (T* inst = dynamic_cast<T*>(m_inst))
            return *inst;
        Fail("is of another class");
    }

    /// What the user would type into it: an edit's value, a code component's text.
    Ingredient Holding(std::string text) const;
    Ingredient Holding(double number) const;
    /// As by dragging its corner; in grid squares.
    Ingredient Sized(Size size) const;
    /// Chooses the type of a port or a wireless link.
    Ingredient Typed(ConnectorType type) const;

    /// Has it read its class's record, for what can't be given otherwise. Each field is as wide as its C++ type.
    template <class... Fields>
    Ingredient Record(const Fields&... fields) const
    {
        ArchiveWriter record;
        (Write(record, fields), ...);
        return Read(record.Written());
    }

    /// A connector, for a link: by index, or by its pin's label or text, or by its port's label.
    LinkEnd operator[](int index) const;
    LinkEnd operator[](std::string name) const;

    [[noreturn]] void Fail(const std::string& complaint) const;

private:
    template <class Field>
    static void Write(ArchiveWriter& record, const Field& field)
    {
        if constexpr (std::is_convertible_v<Field, std::string_view>)
            record.WriteText(field);
        else if constexpr (std::is_convertible_v<Field, ByteSpan>)
            record.WriteBytes(field);
        else
            record.Write(field);
    }
    Ingredient Read(ByteSpan record) const;

    CInst* m_inst;
};

/// An output on the left of `>>`, an input on its right. A component by itself stands for its first.
struct LinkEnd {
    LinkEnd(Ingredient owner, int index = 0, std::string name = {}) : owner(owner), index(index), name(std::move(name))
    {
    }

    /// The connector that it names on each side; both fail where there is none.
    CInstOutput& Output() const;
    CInstInput& Input() const;

    Ingredient owner;
    int index;
    std::string name; ///< when there is one, it counts in place of the index
};

/// Links two components of one module, and answers the second, so that a chain goes on from its first output.
Ingredient operator>>(const LinkEnd& from, const LinkEnd& to);

/// A module that is being filled. In the recipe around it, it is an ingredient like any other.
class Recipe : public Ingredient {
public:
    /// A point of the grid. Without one, the component gets its place from Finish.
    struct Place : std::optional<Point> {
        Place() {}
        Place(Point at) : optional(at) {}
        Place(int x, int y) : Place(Point{x, y}) {}
    };

    explicit Recipe(CInstCustom& module) : Ingredient(module) {}
    /// The root module's.
    explicit Recipe(CSynth& synth);

    CInstCustom& operator*() const { return As<CInstCustom>(); }
    CInstCustom* operator->() const { return &**this; }

    Ingredient Add(Kind kind, Place at = {}, std::string label = {}) const;
    Recipe Module(Place at = {}, std::string label = {}) const;

    /// Ports. The module's connectors follow their order on the grid, from top to bottom.
    Ingredient Input(ConnectorType type, Place at = {}, std::string label = {}) const;
    Ingredient Output(ConnectorType type, Place at = {}, std::string label = {}) const;

    /// The two ends of a wireless link. The label names the channel.
    Ingredient WirelessOut(ConnectorType type, Place at, std::string label) const;
    Ingredient WirelessIn(ConnectorType type, Place at, std::string label) const;

    /// Lays out what has no place yet, matches the wireless links, sends their values and compiles the streams.
    void Finish() const;
};
