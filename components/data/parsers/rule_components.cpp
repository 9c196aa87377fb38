#include "components/data/parsers/rule_components.h"

#include "platform/scope.h"
#include "platform/text/numbers.h"

namespace {

using Rule = std::optional<ParserRule>;

/// The second input of Rule String and Rule Range.
constexpr int kText = 1;

Rule Linked(CInstOutput& output, int id)
{
    const ParserRule* rule = output.GetRule(id);
    return rule ? Rule(*rule) : std::nullopt;
}

/// One that has no partner stands alone.
Rule Sequence(const Rule& first, const Rule& second)
{
    return first && second ? *first >> *second : first ? first : second;
}

bool IsLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

} // namespace

// The parser

void CInstCustomParser::Refresh()
{
    m_root = Linked(Out(kRule), NewTriggerId());
}

void CInstCustomParser::L2R_Trigger(int id, int)
{
    if (m_parsing) // one of its own captures has come back to it
        return;
    const std::string text = In(0).GetString(id);
    const Rule root = m_root; // a capture may cause a refresh
    if (root) {
        const ScopedValue parsing(m_parsing, true);
        Out(kBefore).SendTrigger(id);
        m_success = root->Accepts(text);
    } else {
        m_success = false;
    }
    Out(kSuccess).SendTrigger(id);
    if (root)
        Out(kAfter).SendTrigger(id);
}

// What the rules share

const ParserRule* CInstRule::L2R_GetRule(int id, int)
{
    if (m_request.Enter(id))
        m_rule = ParserRule::Recursive([&](const ParserRule& itself) {
            const ParserRule before = std::exchange(m_rule, itself); // for a loop that leads back here
            const Rule built = Build(id);
            m_rule = {};
            return built.value_or(before);
        });
    return &m_rule;
}

Rule CInstRule::Operand(int out, int id) const
{
    return Linked(Out(out), id);
}

Rule CInstRule::Continued(const ParserRule& element, int id) const
{
    return Sequence(element, Operand(0, id));
}

ParserRule CInstRule::Captured(const ParserRule& rule, std::function<void(std::string_view)> keep)
{
    return rule.Captured([inst = WeakRef<CInst>(this), keep](std::string_view text) {
        if (!inst)
            return;
        keep(text);
        inst->Outputs().back()->SendTrigger(inst->NewTriggerId());
    });
}

// Rules made of rules

Rule CInstRuleSequence::Build(int id)
{
    const Rule first = Operand(0, id);
    return Sequence(first, Operand(1, id));
}

Rule CInstRuleOr::Build(int id)
{
    const Rule first = Operand(0, id), second = Operand(1, id);
    return first && second ? *first | *second : first ? first : second;
}

Rule CInstRuleStar::Build(int id)
{
    const Rule operand = Operand(0, id);
    return operand ? operand->AtLeast(0) : Rule();
}

Rule CInstRulePlus::Build(int id)
{
    const Rule operand = Operand(0, id);
    return operand ? operand->AtLeast(1) : Rule();
}

Rule CInstRuleOptional::Build(int id)
{
    const Rule operand = Operand(0, id);
    return operand ? operand->Optional() : Rule();
}

Rule CInstRuleAction::Build(int id)
{
    const Rule next = Operand(0, id), watched = Operand(1, id);
    return Sequence(watched ? Captured(*watched, [this](std::string_view text) { m_value = text; }) : Rule(), next);
}

// Elements

Rule CInstRuleString::Build(int id)
{
    return Continued(ParserRule::Literal(In(kText).GetString(id)), id);
}

Rule CInstRuleRange::Build(int id)
{
    const std::string ends = In(kText).GetString(id);
    if (ends.size() < 2)
        return std::nullopt;
    return Continued(ParserRule::Character([low = ends[0], high = ends[1]](char c) { return c >= low && c <= high; }),
                     id);
}

Rule CInstRuleAlpha::Build(int id)
{
    return Continued(ParserRule::Character(IsLetter), id);
}

Rule CInstRuleAlnum::Build(int id)
{
    return Continued(ParserRule::Character([](char c) { return IsLetter(c) || (c >= '0' && c <= '9'); }), id);
}

Rule CInstRuleInt::Build(int id)
{
    // It has only the digits of a float.
    const auto keep = [this](std::string_view text) {
        m_value = std::min<double>(static_cast<float>(LeadingInt(text)), INT32_MAX);
    };
    return Continued(Captured(ParserRule::Integer(), keep), id);
}

Rule CInstRuleReal::Build(int id)
{
    return Continued(Captured(ParserRule::Real(), [this](std::string_view text) { m_value = LeadingReal(text); }), id);
}
