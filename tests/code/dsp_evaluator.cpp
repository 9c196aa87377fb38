#include "dsp_evaluator.h"

#include <algorithm>
#include <bit>
#include <cctype>
#include <cmath>
#include <cstring>
#include <numbers>
#include <stdexcept>

namespace {

using Lane = DspEvaluator::Lane;
using Value = DspEvaluator::Value;
using Unary = Lane (*)(uint32_t);
using Binary = Lane (*)(uint32_t, uint32_t);

constexpr uint32_t kInvalid = 0xFFC00000; // what the processor makes of 0/0
constexpr uint32_t kQuietBit = 0x00400000;

bool IsNan(uint32_t bits)
{
    return (bits & 0x7FFFFFFF) > 0x7F800000;
}

uint32_t Quiet(uint32_t bits)
{
    return IsNan(bits) ? bits | kQuietBit : bits;
}

float Real(uint32_t bits)
{
    return std::bit_cast<float>(bits);
}

uint32_t Bits(float real)
{
    return std::isnan(real) ? kInvalid : std::bit_cast<uint32_t>(real);
}

/// To the nearest integer, ties to even; the smallest integer for what doesn't fit.
int32_t Round(uint32_t bits)
{
    const float rounded = std::nearbyint(Real(bits));
    return !IsNan(bits) && std::fabs(rounded) < 0x1p31f ? int32_t(rounded) : INT32_MIN;
}

template <class Operation>
Lane Arithmetic(uint32_t a, uint32_t b)
{
    if (IsNan(a) && IsNan(b) && Quiet(a) != Quiet(b))
        return std::nullopt;
    if (IsNan(a) || IsNan(b))
        return Quiet(IsNan(a) ? a : b);
    return Bits(Operation()(Real(a), Real(b)));
}

Lane Remainder(uint32_t a, uint32_t b)
{
    if (std::isfinite(Real(a)) && Real(b) != 0 && std::fabs(double(Real(a)) / Real(b)) >= 0x1p62)
        return std::nullopt;
    return Arithmetic<decltype([](float x, float y) { return std::fmod(x, y); })>(a, b);
}

uint32_t Mask(bool holds)
{
    return holds ? 0xFFFFFFFF : 0;
}

uint32_t Sine(uint32_t turns, float shift)
{
    const float index = std::nearbyint(Real(turns) * 65536 + shift);
    const int entry = std::fabs(index) < 0x1p62f ? int64_t(index) & 65535 : 0;
    return Bits(float(std::sin(2 * std::numbers::pi * entry / 65536)));
}

// clang-format off
const std::map<std::string, Binary> kSums = {
    {"+", Arithmetic<std::plus<float>>},
    {"-", Arithmetic<std::minus<float>>},
};

const std::map<std::string, Binary> kProducts = {
    {"*",  Arithmetic<std::multiplies<float>>},
    {"/",  Arithmetic<std::divides<float>>},
    {"%",  Remainder},
    {"&",  [](uint32_t a, uint32_t b) -> Lane { return a & b; }},
    {"|",  [](uint32_t a, uint32_t b) -> Lane { return a | b; }},
    {"==", [](uint32_t a, uint32_t b) -> Lane { return Mask(Real(a) == Real(b)); }},
    {"!=", [](uint32_t a, uint32_t b) -> Lane { return Mask(Real(a) != Real(b)); }},
    {"<",  [](uint32_t a, uint32_t b) -> Lane { return Mask(Real(a) < Real(b)); }},
    {"<=", [](uint32_t a, uint32_t b) -> Lane { return Mask(Real(a) <= Real(b)); }},
    {">",  [](uint32_t a, uint32_t b) -> Lane { return Mask(!(Real(a) <= Real(b))); }},
    {">=", [](uint32_t a, uint32_t b) -> Lane { return Mask(!(Real(a) < Real(b))); }},
};

const std::map<std::string, Unary> kFunctions = {
    {"sin1",   [](uint32_t x) -> Lane { return Sine(x, 0); }},
    {"cos1",   [](uint32_t x) -> Lane { return Sine(x, 16384); }},
    {"tan1",   [](uint32_t x) -> Lane { return Bits(Real(Sine(x, 0)) / Real(Sine(x, 16384))); }},
    {"log10",  [](uint32_t x) -> Lane { return IsNan(x) ? Quiet(x) : Bits(float(std::log10(double(Real(x))))); }},
    {"rndint", [](uint32_t x) -> Lane { return IsNan(x) ? Quiet(x) : Bits(std::nearbyint(Real(x))); }},
    {"int",    [](uint32_t x) -> Lane { return Bits(float(Round(x))); }},
};

/// Between NaNs and between the two zeros, the second argument wins.
const std::map<std::string, Binary> kExtremes = {
    {"max", [](uint32_t a, uint32_t b) -> Lane { return Real(a) > Real(b) ? a : b; }},
    {"min", [](uint32_t a, uint32_t b) -> Lane { return Real(a) < Real(b) ? a : b; }},
};
// clang-format on

size_t ElementAt(uint32_t index, size_t size)
{
    return IsNan(index) ? 0 : Round(Bits(std::clamp(Real(index), 0.0f, float(size - 1))));
}

struct Expression {
    std::function<Lane(int lane)> evaluate;
    bool isPlain = false; ///< a name or a number
};

Expression Apply(Unary function, Expression x)
{
    return {[function, x = std::move(x.evaluate)](int lane) {
        const Lane value = x(lane);
        return value ? function(*value) : std::nullopt;
    }};
}

Expression Apply(Binary function, Expression a, Expression b)
{
    return {[function, a = std::move(a.evaluate), b = std::move(b.evaluate)](int lane) {
        const Lane left = a(lane), right = b(lane);
        return left && right ? function(*left, *right) : std::nullopt;
    }};
}

/// Array elements pass through the x87, which makes a signalling NaN quiet.
Expression Quieted(Expression x)
{
    return Apply([](uint32_t bits) -> Lane { return Quiet(bits); }, std::move(x));
}

} // namespace

class DspEvaluator::Reader {
public:
    Reader(const std::string& text, DspEvaluator& program) : m_next(text.c_str()), m_program(program)
    {
        while (Declaration()) {
        }
        while (SkipBlanks())
            Block();
    }

private:
    // Words

    bool SkipBlanks()
    {
        for (;;) {
            const std::string_view rest = m_next;
            if (std::isspace(*m_next))
                ++m_next;
            else if (rest.starts_with("//"))
                m_next += std::min(rest.find('\n'), rest.size());
            else if (rest.starts_with("/*"))
                m_next += rest.find("*/", 2) + 2;
            else
                return !rest.empty();
        }
    }

    char Peek()
    {
        SkipBlanks();
        return *m_next;
    }

    bool Accept(char symbol) { return Peek() == symbol && ++m_next; }

    void Expect(char symbol)
    {
        if (!Accept(symbol))
            throw std::runtime_error(std::string("expected ") + symbol + " at: " + m_next);
    }

    std::string Word()
    {
        SkipBlanks();
        const char* first = m_next;
        while (std::isalnum(*m_next) || *m_next == '_')
            ++m_next;
        return {first, m_next};
    }

    /// Takes the keyword only where a bracket follows: a variable may have the same name.
    bool AcceptCall(const std::string& keyword)
    {
        const char* before = m_next;
        if (Word() == keyword && Accept('('))
            return true;
        m_next = before;
        return false;
    }

    Binary AcceptOperator(const std::map<std::string, Binary>& operators)
    {
        SkipBlanks();
        for (size_t length : {2, 1}) {
            if (const auto found = operators.find(std::string(m_next, strnlen(m_next, length)));
                found != operators.end()) {
                m_next += found->first.size();
                return found->second;
            }
        }
        return nullptr;
    }

    double Number()
    {
        SkipBlanks();
        return std::strtod(m_next, const_cast<char**>(&m_next));
    }

    uint32_t Constant() { return Bits(float(Number())); }

    // Declarations

    bool Declaration()
    {
        const char* before = m_next;
        const std::string keyword = Word();
        const bool isConnector =
            keyword.starts_with("stream") || keyword.starts_with("poly") || keyword.starts_with("mono");
        if (isConnector) {
            const std::string name = Word();
            m_program.scalars[name].fill(0);
            if (keyword.ends_with("in"))
                m_program.inputs.push_back(name);
        } else if (keyword == "float") {
            do
                Variable();
            while (Accept(','));
        } else {
            m_next = before;
            return false;
        }
        Expect(';');
        return true;
    }

    void Variable()
    {
        const std::string name = Word();
        if (!Accept('[')) {
            m_program.scalars.emplace(name, InitialValue());
            return;
        }
        const int size = std::max(int(Number()), 1);
        Expect(']');
        m_program.arrays.emplace(name, std::vector(size, InitialValue()));
    }

    Value InitialValue()
    {
        Lane lane = 0;
        if (Accept('=')) {
            if (!AcceptCall("rand")) {
                lane = Constant();
            } else {
                Number(), Expect(','), Number(), Expect(')');
                lane = std::nullopt;
            }
        }
        return {lane, lane, lane, lane};
    }

    // Statements

    void Block()
    {
        if (!AcceptCall("stage"))
            return m_program.m_stages[1].push_back(Statement());
        std::vector<Step>& stage = m_program.m_stages.at(Count());
        stage.push_back(Braces());
    }

    int Count()
    {
        const int count = int(Number());
        Expect(')');
        return count;
    }

    Step Braces()
    {
        std::vector<Step> steps;
        for (Expect('{'); !Accept('}');)
            steps.push_back(Statement());
        return [steps] {
            for (const Step& step : steps)
                step();
        };
    }

    Step Statement()
    {
        if (AcceptCall("loop")) {
            const int count = std::max(Count(), 1);
            return [count, body = Braces()] {
                for (int i = 0; i < count; ++i)
                    body();
            };
        }
        if (AcceptCall("hop")) {
            const int period = std::max(Count(), 1);
            const bool repeats = period <= 4096 && 4096 % period == 0;
            return [period, repeats, &counter = m_program.m_sampleCounter, body = Braces()] {
                if (repeats ? counter % period == 0 : counter == 0)
                    body();
            };
        }
        const std::string name = Word();
        return Peek() == '[' ? ElementAssignment(m_program.arrays.at(name)) : Assignment(m_program.scalars.at(name));
    }

    Expression RightSide()
    {
        Expect('=');
        return SumUpTo(';');
    }

    Step Assignment(Value& target)
    {
        return [&target, value = RightSide()] {
            for (int lane = 0; lane < 4; ++lane)
                target[lane] = value.evaluate(lane);
        };
    }

    Step ElementAssignment(std::vector<Value>& array)
    {
        Expect('[');
        const Expression index = SumUpTo(']');
        return [&array, index, value = Quieted(RightSide())] {
            for (int lane = 0; lane < 4; ++lane) {
                if (const Lane at = index.evaluate(lane))
                    array[ElementAt(*at, array.size())][lane] = value.evaluate(lane);
                else
                    for (Value& element : array)
                        element[lane] = std::nullopt;
            }
        };
    }

    // Expressions

    Expression SumUpTo(char end)
    {
        Expression sum = Product();
        while (const Binary operation = AcceptOperator(kSums))
            sum = Apply(operation, std::move(sum), Product());
        Expect(end);
        return sum;
    }

    Expression Product()
    {
        Expression product = Factor();
        while (const Binary operation = AcceptOperator(kProducts))
            product = Apply(operation, std::move(product), Factor());
        return product;
    }

    Expression Factor()
    {
        if (Accept('('))
            return SumUpTo(')');
        if (!std::isalpha(Peek()))
            return {[bits = Constant()](int) { return bits; }, true};

        const std::string name = Word();
        if (Accept('['))
            return Element(m_program.arrays.at(name));
        if (!Accept('('))
            return {[&value = m_program.scalars.at(name)](int lane) { return value[lane]; }, true};
        if (kFunctions.contains(name))
            return Apply(kFunctions.at(name), SumUpTo(')'));

        // Unless both arguments are computed, it is the first that wins.
        Expression first = SumUpTo(','), second = SumUpTo(')');
        if (first.isPlain || second.isPlain)
            std::swap(first, second);
        return Apply(kExtremes.at(name), std::move(first), std::move(second));
    }

    Expression Element(const std::vector<Value>& array)
    {
        return Quieted({[&array, index = SumUpTo(']')](int lane) {
            const Lane at = index.evaluate(lane);
            return at ? array[ElementAt(*at, array.size())][lane] : std::nullopt;
        }});
    }

    const char* m_next;
    DspEvaluator& m_program;
};

DspEvaluator::DspEvaluator(const std::string& text)
{
    Reader(text, *this);
}

void DspEvaluator::RunStart()
{
    m_sampleCounter = 0;
    for (const Step& step : m_stages[0])
        step();
}

void DspEvaluator::RunSample(uint32_t sampleCounter)
{
    m_sampleCounter = sampleCounter;
    for (int stage : {1, 2, 3})
        for (const Step& step : m_stages[stage])
            step();
}
