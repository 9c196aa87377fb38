#pragma once

#include "model/recipe.h"

/// Arithmetic in recipes: `2 * x + 1` adds the boxes and the operators to the module of x, links them, and stands for
/// the last one's output. Where an operand is a stream, so is the result.
class Formula {
public:
    Formula(double number) : m_number(number) {}
    Formula(int number) : m_number(number) {}
    Formula(Ingredient source) : m_source(source) {}
    Formula(LinkEnd source) : m_source(std::move(source)) {}

    /// Links it to an input; a number gets a box of its own.
    Ingredient operator>>(const LinkEnd& input) const;

    /// A component of this kind with the operands at its inputs. One of them at least is more than a number.
    static Formula Apply(Kind kind, std::initializer_list<Formula> operands);

    bool IsStream() const;

private:
    std::optional<LinkEnd> m_source;
    double m_number = 0;
};

Formula operator+(const Formula& a, const Formula& b);
Formula operator-(const Formula& a, const Formula& b);
Formula operator*(const Formula& a, const Formula& b);
Formula operator/(const Formula& a, const Formula& b);
Formula Min(const Formula& a, const Formula& b);
Formula Max(const Formula& a, const Formula& b);

// For values only.
Formula Power(const Formula& base, const Formula& exponent);
Formula Log10(const Formula& x);
Formula WholePart(const Formula& x);

/// The module in which a component stands.
Recipe Around(Ingredient inst);

/// Gives an input a String box, which also serves as a colour, a pen, a font or a format.
Ingredient operator>>(const char* text, const LinkEnd& input);
