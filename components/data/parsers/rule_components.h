/// A parser that is drawn. The Custom Parser is linked to its first rule, and each rule to those that it is made of.
#pragma once

#include "components/data/holder.h"
#include "components/data/parsers/parser_rule.h"

/// Matches its text at each trigger. It collects its rules after a load and after an edit.
class CInstCustomParser : public CInst {
public:
    using CInst::CInst;

private:
    enum Output { kRule, kSuccess, kBefore, kAfter };

    bool ActsOn(int in) const override { return true; } // its captures do
    void L2R_Trigger(int id, int in) override;
    bool R2L_GetBoolean(int id, int out) override { return out == kSuccess && m_success; }
    bool CanRelink(int in) const override { return false; }
    void Refresh() override;
    void OnModuleLoaded() override { Refresh(); }

    std::optional<ParserRule> m_root;
    bool m_success = false;
    bool m_parsing = false;
};

/// Builds its rule anew for each request. A rule outlives the component that built it.
class CInstRule : public CInst {
public:
    using CInst::CInst;

protected:
    using Rule = std::optional<ParserRule>;

    /// None keeps the rule that it had.
    virtual Rule Build(int id) = 0;

    /// None where nothing is linked.
    Rule Operand(int out, int id) const;
    /// An element, and then whatever is linked to the first output.
    Rule Continued(const ParserRule& element, int id) const;
    /// Sends each match from the last output, after `keep` has taken its text.
    ParserRule Captured(const ParserRule& rule, std::function<void(std::string_view)> keep);

private:
    const ParserRule* L2R_GetRule(int id, int in) override;

    ParserRule m_rule;
    OncePerId m_request;
};

#define RULE(Class, Base)                                                                                              \
    class Class : public Base {                                                                                        \
        using Parent = Base;                                                                                           \
        using Parent::Parent;                                                                                          \
        Rule Build(int id) override;                                                                                   \
    }

template <class T>
using CInstCapture = CInstHolder<T, CInstRule>;

RULE(CInstRuleSequence, CInstRule);
RULE(CInstRuleOr, CInstRule);
RULE(CInstRuleStar, CInstRule);
RULE(CInstRulePlus, CInstRule);
RULE(CInstRuleOptional, CInstRule);
RULE(CInstRuleString, CInstRule);
RULE(CInstRuleRange, CInstRule);
RULE(CInstRuleAlpha, CInstRule);
RULE(CInstRuleAlnum, CInstRule);
RULE(CInstRuleAction, CInstCapture<std::string>);
RULE(CInstRuleInt, CInstCapture<int>);
RULE(CInstRuleReal, CInstCapture<float>);

#undef RULE
