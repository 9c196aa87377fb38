#include "platform/random.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Numbers, AreWrittenWithADecimalPoint)
{
    EXPECT_EQ(Format("%g %f %g", 0.5, 1234.25, 1e10), "0.5 1234.250000 1e+10");
    EXPECT_EQ(Format("%200.1f", 0.5), std::string(197, ' ') + "0.5");
}

TEST(Numbers, AreReadFromTheStartOfAText)
{
    const struct {
        const char* text;
        int32_t integer;
        double real;
    } cases[] = {
        {"0.5", 0, 0.5},    {"1,5", 1, 1},       {" \t+12.5Hz", 12, 12.5},
        {"-.25", 0, -0.25}, {"1e+010", 1, 1e10}, {"7e", 7, 7},
        {"", 0, 0},         {"inf", 0, 0},       {"nan", 0, 0},
        {"0x10", 0, 0},     {"+-3", 0, 0},       {"-3000000000", INT32_MIN, -3e9},
    };
    for (const auto& [text, integer, real] : cases) {
        EXPECT_EQ(LeadingInt(text), integer) << text;
        EXPECT_EQ(LeadingReal(text), real) << text;
    }
}

TEST(Numbers, ParsingWantsTheWholeText)
{
    EXPECT_EQ(ParseReal("+0.5"), 0.5);
    EXPECT_EQ(ParseInt("-2147483648"), INT32_MIN);
    for (const char* text : {"", "0,5", "1 ", "inf", "1e"})
        EXPECT_FALSE(ParseReal(text)) << text;
    EXPECT_FALSE(ParseInt("2147483648"));
}

TEST(Numbers, TruncateAsTheProcessorDoes)
{
    EXPECT_EQ(TruncateToInt(-2.9), -2);
    EXPECT_EQ(TruncateToInt(2147483647.5), INT32_MAX);
    for (const double outside : {2147483648.0, -1e30, double{NAN}})
        EXPECT_EQ(TruncateToInt(outside), INT32_MIN);
}

TEST(Random, GivesThePublishedSequence)
{
    Random random;
    for (const int expected : {41, 18467, 6334, 26500, 19169})
        EXPECT_EQ(random.Next(), expected);
}
