#include "asm/units/code_check.h"

#include "asm/forms/decoder.h"
#include "asm/units/code.h"
#include "platform/text/text.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace {

constexpr int kLastElement = 7;
constexpr const char* kUnevenStack = "pushes and pops that don't match";

bool LeavesTheStage(const Form& form)
{
    return form.Statement().starts_with("call") || form.Statement().starts_with("ret");
}

/// By how much an instruction lengthens a stack.
using Growth = int (*)(const Form& form);

int WordsPushed(const Form& form)
{
    return form.Statement().starts_with("push") - form.Statement().starts_with("pop");
}

int RealsPushed(const Form& form)
{
    constexpr std::string_view kPushing[] = {"fld", "dfld", "fild", "fld1", "fldlg2", "fsincos", "fptan"};
    constexpr std::string_view kPopping[] = {"fstp", "dfstp", "fistp", "fadd", "fsub", "fmul", "fyl2x"};
    const std::string_view mnemonic = form.Tokens().front().text;
    return std::ranges::count(kPushing, mnemonic) - std::ranges::count(kPopping, mnemonic);
}

/// Walks through one stage, instruction by instruction, and ticks off the fields that will be patched.
class StageCheck {
public:
    StageCheck(const CCode& code, int stage, Growth growth = WordsPushed)
        : m_code(code.Stage(stage)), m_stage(stage), m_growth(growth)
    {
        for (const auto& var : code.Vars())
            for (const VarReference& reference : var->GetReferences())
                if (reference.stage == stage)
                    m_variableFields.insert(reference.offset);
        for (const TableRef& ref : code.TableRefs())
            if (ref.stage == stage)
                m_tableFields.insert(ref.offset);
    }

    std::optional<CodeFault> Run()
    {
        for (; m_position < std::ssize(m_code); m_position = m_next) {
            m_depthAt[m_position] = m_depth;
            if (!TakeInstruction())
                return CodeFault{"an instruction that is not allowed", m_stage, m_position};
        }
        m_depthAt[m_position] = m_depth;

        for (const auto& [from, to] : m_jumps)
            if (!m_depthAt.contains(to))
                return CodeFault{"a jump to where no instruction begins", m_stage, from};
        for (const auto& fields : {m_variableFields, m_tableFields})
            if (!fields.empty())
                return CodeFault{"a reference that belongs to no instruction", m_stage, *fields.begin()};
        if (const auto offset = FindUnevenStack())
            return CodeFault{kUnevenStack, m_stage, *offset};
        return std::nullopt;
    }

    /// After Run: by how much the stack may have grown at the end, whichever jumps are taken.
    std::set<int> PossibleGrowths() const
    {
        constexpr int kFarthest = 64; // a loop may push without end
        std::set<int> growths;
        std::set<std::pair<int32_t, int>> seen; // where a jump lands, and what the jumps so far have saved or added
        for (std::vector<std::pair<int32_t, int>> open{{0, 0}}; !open.empty();) {
            const auto [position, shift] = open.back();
            open.pop_back();
            growths.insert(m_depth + shift);
            for (const auto& [from, to] : m_jumps) {
                const int next = shift + m_depthAt.at(from) - m_depthAt.at(to);
                if (from >= position && std::abs(next) <= kFarthest && seen.emplace(to, next).second)
                    open.emplace_back(to, next);
            }
        }
        return growths;
    }

private:
    /// The return address lies on the stack. Every jump is conditional, so each place has one depth or is at fault.
    std::optional<int32_t> FindUnevenStack() const
    {
        if (m_popTooMany)
            return m_popTooMany;
        for (const auto& [from, to] : m_jumps)
            if (m_depthAt.at(from) != m_depthAt.at(to))
                return from;
        return m_openPushes.empty() ? std::nullopt : std::optional(m_openPushes.back());
    }

    void CountWords(int pushed)
    {
        m_depth += pushed;
        if (pushed > 0)
            m_openPushes.push_back(m_position);
        else if (pushed < 0 && !m_openPushes.empty())
            m_openPushes.pop_back();
        else if (pushed < 0 && !m_popTooMany)
            m_popTooMany = m_position;
    }

    bool TakeInstruction()
    {
        m_next = m_position + 1;
        return m_code[m_position] == kNop ||
               std::ranges::any_of(AssemblerForms(), [this](const Form& form) { return TakeAs(form); });
    }

    bool TakeAs(const Form& form)
    {
        const auto operands = form.Decode(m_code.subspan(m_position));
        if (!operands || LeavesTheStage(form))
            return false;

        if (form.Has(Slot::Variable) || form.Has(Slot::DoubleVariable) || form.Has(Slot::KnownVariable)) {
            const bool referenced = TickOff(m_variableFields, form, FieldKind::Displacement);
            const bool unknownName = form.Has(Slot::KnownVariable) && operands->displacement == 0;
            if (!referenced && !unknownName)
                return false;
        }
        TickOff(m_tableFields, form, FieldKind::Immediate32);

        m_next = m_position + form.Size();
        CountWords(m_growth(form));
        if (form.OffsetOf(FieldKind::Jump))
            m_jumps.emplace_back(m_position, m_next + operands->displacement);
        return true;
    }

    bool TickOff(std::set<int32_t>& fields, const Form& form, FieldKind kind) const
    {
        const auto field = form.OffsetOf(kind);
        return field && fields.erase(m_position + *field) > 0;
    }

    ByteSpan m_code;
    int m_stage;
    Growth m_growth;
    int32_t m_position = 0;
    int32_t m_next = 0;
    int m_depth = 0;
    std::set<int32_t> m_variableFields;
    std::set<int32_t> m_tableFields;
    std::vector<int32_t> m_openPushes;
    std::optional<int32_t> m_popTooMany;
    std::map<int32_t, int> m_depthAt; ///< the stack where each instruction begins, and at the end
    std::vector<std::pair<int32_t, int32_t>> m_jumps;
};

/// Empty if the stage calls or returns.
std::set<int> PossibleGrowths(const CCode& code, int stage, Growth growth)
{
    StageCheck check(code, stage, growth);
    const std::optional<CodeFault> fault = check.Run();
    return !fault ? std::set{0} : fault->what == kUnevenStack ? check.PossibleGrowths() : std::set<int>();
}

/// Whether some way through these stages, one after the other, leaves the stack as it found it.
bool MayComeOutEven(const CCode& code, std::span<const int> stages)
{
    std::set<int> growths{0};
    for (const int stage : stages) {
        const std::set<int> earlier = std::exchange(growths, {}), own = PossibleGrowths(code, stage, WordsPushed);
        if (own.empty())
            return true;
        for (const int growth : own)
            for (const int before : earlier)
                growths.insert(before + growth);
    }
    return growths.contains(0);
}

/// Answers whether `matches` holds for one of the instructions; it is given the form and the position.
template <class Matches>
bool HasInstruction(ByteSpan code, Matches matches)
{
    for (int32_t position = 0; position < std::ssize(code);) {
        const std::optional<Instruction> instruction = DecodeInstruction(code.subspan(position));
        if (instruction && matches(*instruction->form, position))
            return true;
        position += instruction ? instruction->form->Size() : 1; // padding
    }
    return false;
}

bool ChangesRegister(ByteSpan code, std::string_view name)
{
    return HasInstruction(code, [name](const Form& form, int32_t) {
        const std::span<const Token> tokens = form.Tokens();
        return tokens.size() > 1 && tokens[1].text == name && WritesFirstOperand(tokens[0].text);
    });
}

/// Variables are placed by name, so the references of a namesake would keep what the file put there.
bool HasSoundReferences(const CVar& var, bool isFirstOfItsName)
{
    return std::ranges::all_of(var.GetReferences(), [=](const VarReference& reference) {
        return isFirstOfItsName && reference.element <= kLastElement;
    });
}

} // namespace

std::string CodeFault::Describe() const
{
    return what + (stage < 0 ? "" : Format(" (stage %d, byte %d)", stage, offset));
}

std::optional<CodeFault> CheckStoredCode(const CCode& code)
{
    std::set<std::string_view> names;
    for (const auto& var : code.Vars())
        if (!HasSoundReferences(*var, names.insert(var->GetName()).second))
            return CodeFault{"a faulty reference to " + var->GetName()};

    for (int stage = 0; stage < kStageCount; ++stage)
        if (const auto fault = StageCheck(code, stage).Run())
            return fault;
    return std::nullopt;
}

std::optional<CodeFault> CheckStack(const CCode& code)
{
    const bool mayBeEven = MayComeOutEven(code, {&kStageInit, 1}) && MayComeOutEven(code, kSampleStages);
    return mayBeEven ? std::nullopt : DoubtStack(code);
}

std::optional<CodeFault> DoubtStack(const CCode& code)
{
    for (int stage = 0; stage < kStageCount; ++stage)
        if (const auto fault = StageCheck(code, stage).Run(); fault && fault->what == kUnevenStack)
            return fault;
    return std::nullopt;
}

bool StoresInto(const CCode& unit, const CVar& var)
{
    for (int stage = 0; stage < kStageCount; ++stage) {
        const bool stores = HasInstruction(unit.Stage(stage), [&](const Form& form, int32_t position) {
            const auto field = form.Stores() ? form.OffsetOf(FieldKind::Displacement) : std::nullopt;
            return field && std::ranges::any_of(var.GetReferences(), [&](const VarReference& reference) {
                       return reference.stage == stage && reference.offset == position + *field;
                   });
        });
        if (stores)
            return true;
    }
    return false;
}

StageGuards GuardStages(const CCode& unit)
{
    // EBP holds the data block, ECX the sample counter; EDI and EBX belong to the loop over the voices.
    static constexpr std::pair<std::string_view, uint8_t> kNeeded[] = {{"ebp", 5}, {"edi", 7}, {"ecx", 1}, {"ebx", 3}};
    constexpr uint8_t kPush = 0x50, kPop = 0x58;  // plus the register's number
    constexpr uint8_t kDropReal[] = {0xDD, 0xD8}; // fstp st(0)
    constexpr int kMostReals = 8;

    StageGuards guards;
    int reals = 0; // on the x87 stack: what this stage leaves and no later one takes
    for (int stage = kStageCount - 1; stage >= 0; --stage) {
        auto& [before, after] = guards[stage];
        const std::set<int> growths = PossibleGrowths(unit, stage, RealsPushed);
        reals = std::min(reals, 0) + (growths.empty() ? 0 : *growths.rbegin());
        for (int dropped = 0; dropped < std::min(reals, kMostReals); ++dropped)
            after.insert(after.end(), std::begin(kDropReal), std::end(kDropReal));

        // A stage that leaves the stack longer or shorter has a word for another one there.
        if (!PossibleGrowths(unit, stage, WordsPushed).contains(0))
            continue;
        for (const auto& [name, number] : kNeeded) {
            if (ChangesRegister(unit.Stage(stage), name)) {
                before.push_back(kPush + number);
                after.insert(after.begin(), kPop + number);
            }
        }
    }
    return guards;
}
