#include "asm/reading/doubts.h"

#include "asm/units/stage.h"

#include <map>
#include <set>

namespace {

bool NamesVariable(const Form& form)
{
    return form.Has(Slot::Variable) || form.Has(Slot::DoubleVariable) || form.Has(Slot::KnownVariable);
}

/// Calls back with each statement and the stage that it stands in.
void ForEach(const Reading& reading, const auto& visit)
{
    int stage = kStage1;
    for (const Statement& statement : reading.statements) {
        visit(statement, stage);
        if (statement.form->GetRole() == Role::Stage)
            stage = statement.operands.immediate;
    }
}

class Doubts {
public:
    explicit Doubts(const Reading& reading)
    {
        ForEach(reading,
                [this](const Statement& statement, int stage) { Learn(*statement.form, statement.operands, stage); });
    }

    /// Empty for a sound statement.
    std::string About(const Form& form, const Operands& operands, int stage) const
    {
        const std::string name = InQuotes(operands.name);
        if (name.find_first_of("\r\n") != name.npos)
            return "a \";\" is missing at the end of a line";
        if (form.GetRole() == Role::Stage && !IsStage(operands.immediate))
            return "there are only the stages 0 to 3, and what stands in any other is left out";
        if (form.Statement().starts_with("memin"))
            return "code can't read a Mem, and finds only zeros in " + name;
        if (form.GetRole() != Role::Instruction)
            return "";
        if (form.Has(Slot::Register))
            return "there is no such instruction for these registers, so this does nothing";
        if (form.Has(Slot::JumpTarget) && !m_labels.contains({stage, operands.name}))
            return "this stage has no label " + name + ", so the jump is left out";
        if (!NamesVariable(form))
            return "";
        const auto variable = m_words.find(operands.name);
        if (variable == m_words.end())
            return name + " is neither declared nor given a value, so it is 0";
        if (operands.digit >= variable->second && !form.Has(Slot::Predicate))
            return name + " has no element " + std::to_string(operands.digit);
        return "";
    }

private:
    void Learn(const Form& form, const Operands& operands, int stage)
    {
        constexpr int kVector = 4, kDoubles = 8;
        int words = kVector;
        switch (form.GetRole()) {
        case Role::Label: m_labels.emplace(stage, operands.name); return;
        case Role::Instruction:
            if (!form.Stores() || form.Has(Slot::KnownVariable))
                return;
            words = form.Has(Slot::DoubleVariable) ? kDoubles : kVector;
            break;
        case Role::ZeroArray:
        case Role::FilledArray:
        case Role::RandomArray: words = kVector * operands.immediate; break;
        case Role::Stage:
        case Role::Refused: return;
        default: break;
        }
        m_words.emplace(operands.name, words);
    }

    std::map<std::string_view, int> m_words; ///< of each variable that is declared or stored into
    std::set<std::pair<int, std::string_view>> m_labels;
};

} // namespace

std::optional<TextStop> FindDoubt(std::string_view text, const Reading& reading)
{
    const Doubts doubts(reading);
    std::optional<TextStop> first;
    ForEach(reading, [&](const Statement& statement, int stage) {
        const std::string doubt = first ? "" : doubts.About(*statement.form, statement.operands, stage);
        if (!doubt.empty())
            first = TextStop::At(text, reading.LexemesOf(statement).front().begin, doubt);
    });
    return first;
}
