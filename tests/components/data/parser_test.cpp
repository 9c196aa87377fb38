#include "support/probe.h"
#include "support/schematic.h"

#include "platform/threads/clock.h"

namespace {

class Parser : public SchematicTest {
protected:
    using Operands = std::initializer_list<std::optional<Ingredient>>;

    Ingredient Rule(Kind kind, Operands operands = {})
    {
        const auto rule = root.Add(kind);
        int out = 0;
        for (const auto& operand : operands)
            if (const int at = out++; operand)
                rule[at] >> *operand;
        return rule;
    }

    Ingredient Text(const char* characters, Operands next = {}, Kind kind = Kind::RuleString)
    {
        return root.Add(Kind::String).Holding(characters) >> Rule(kind, next)[1];
    }

    Ingredient ParserOf(Ingredient rule)
    {
        const auto parser = Rule(Kind::CustomParser, {rule});
        source >> parser;
        parser->Refresh();
        return parser;
    }

    bool Accepts(Ingredient parser, std::string text)
    {
        source.As<Probe>().text = std::move(text);
        parser->L2R_Trigger(synth.NewTriggerId(), 0);
        return parser->Out(1).GetBoolean(synth.NewTriggerId());
    }

    /// Writes each value that the output sends into the log.
    Probe& Log(const LinkEnd& output, std::string name = {})
    {
        Probe& probe = (output >> Ingredient(Probe::AddTo(*root, {output.Output().GetType()}, {}))).As<Probe>();
        probe.onTrigger = [=, this, &probe](int id) { log += name + probe.In(0).GetString(id) + ";"; };
        return probe;
    }

    Ingredient source{Probe::AddTo(*root, {}, {ConnectorType::String})};
    std::string log;
};

} // namespace

TEST_F(Parser, RulesAcceptAndRefuse)
{
    const struct {
        Ingredient rule;
        std::vector<const char*> accepted, refused;
    } cases[] = {
        {Text("He llo"), {"He llo", " \tHe llo\r\n"}, {"he llo", "Hello", "He llo!"}},
        {Text("gr\xFC\xDF", {Text("∞")}), {"grüß ∞"}, {"gruß ∞"}},
        {Text("bdx", {}, Kind::RuleRange), {"b", "d"}, {"a", "e", "x", "", "\xe9"}},
        {Text("b", {}, Kind::RuleRange), {}, {"b", ""}},
        {Rule(Kind::RulePlus, {Rule(Kind::RuleAlpha)}), {"ab c"}, {"", "a1", "\xe9"}},
        {Rule(Kind::RuleStar, {Rule(Kind::RuleOptional, {Rule(Kind::RuleAlnum)})}), {"", "a1 Z "}, {"a_"}},
        {Rule(Kind::RuleOr, {Text("a"), Text("ab")}), {"a"}, {"ab"}},
        {Rule(Kind::RuleOr, {Text("a", {Text("b")}), Text("a", {Text("c")})}), {"ab", "a c"}, {"a"}},
        {Rule(Kind::RuleSequence, {Rule(Kind::RuleStar, {Text("a")}), Text("a")}), {}, {"aa"}},
        {Rule(Kind::RuleSequence, {std::nullopt, Text("")}), {""}, {"a"}},
        {Rule(Kind::RuleInteger), {"+7", "-2147483648"}, {"2147483648", "- 1", "1.5"}},
        {Rule(Kind::RuleReal), {"1", "-.5", "5.", "1.5E-3"}, {"1e", ".", "1 .5", "inf"}},
        {Rule(Kind::RuleStar), {}, {""}},
    };
    for (const auto& [rule, accepted, refused] : cases) {
        const auto parser = ParserOf(rule);
        for (const char* text : accepted)
            EXPECT_TRUE(Accepts(parser, text)) << rule->GetName() << ": " << text;
        for (const char* text : refused)
            EXPECT_FALSE(Accepts(parser, text)) << rule->GetName() << ": " << text;
    }
}

TEST_F(Parser, CapturesComeAsTheyAreMatched)
{
    const auto real = Rule(Kind::RuleReal), integer = Rule(Kind::RuleInteger, {Text(",", {real})});
    const auto words = Rule(Kind::RuleAction, {integer, Rule(Kind::RulePlus, {Rule(Kind::RuleAlpha)})});
    const auto parser = ParserOf(words);
    for (const LinkEnd& output : {words[2], integer[1], real[1], parser[1]})
        Log(output);
    Log(parser[2], "before");
    Log(parser[3], "after");
    EXPECT_TRUE(Accepts(parser, " hello world  16777217, +25e-1"));
    EXPECT_EQ(std::exchange(log, {}), "before;hello world;16777216;2.5;True;after;");

    // The rules outlast their components, and a capture that comes back to the parser is turned away.
    root->Contents().DeleteInst(*real);
    Log(words[2]).onTrigger = [&](int) { Accepts(parser, "other 3,4"); };
    log.clear();
    EXPECT_TRUE(Accepts(parser, "a 1,2"));
    EXPECT_EQ(log, "before;a;1;True;after;");
}

TEST_F(Parser, ARuleMayContainItselfHoweverOftenItIsCollected)
{
    const auto nested = Rule(Kind::RuleOptional);
    nested >> Text("(", {Rule(Kind::RuleSequence, {nested, Text(")")})});
    const auto parser = ParserOf(nested);
    for (const int refreshes : {0, 1000}) {
        for (int i = 0; i < refreshes; ++i)
            parser->OnModuleLoaded();
        EXPECT_TRUE(Accepts(parser, std::string(16, '(') + std::string(16, ')')));
        EXPECT_FALSE(Accepts(parser, "(()"));
        EXPECT_FALSE(Accepts(parser, std::string(100'000, '(')));
    }
}

TEST_F(Parser, ExplosiveRulesFailAndLongTextsDont)
{
    // Forty choices between the same two ways, without a loop and with one: 2^40 steps would be hours.
    Ingredient ladder = Rule(Kind::RuleInteger, {Text("!")});
    for (int rung = 0; rung < 40; ++rung)
        ladder = Rule(Kind::RuleOr, {ladder, ladder});
    const auto leftRecursive = Rule(Kind::RuleOr);
    leftRecursive[0] >> leftRecursive;
    leftRecursive[1] >> leftRecursive;

    EXPECT_TRUE(Accepts(ParserOf(ladder), "1!"));
    EXPECT_FALSE(Accepts(ParserOf(ladder), std::string(1000, ' ') + "1?"));
    EXPECT_FALSE(Accepts(ParserOf(Rule(Kind::RuleStar, {leftRecursive})), ""));
    EXPECT_TRUE(Accepts(ParserOf(Rule(Kind::RuleStar, {Rule(Kind::RuleAlpha)})), std::string(1'500'000, 'a')));
}
