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

int WordsPushed(const Form& form)
{
    return form.Statement().starts_with("push") - form.Statement().starts_with("pop");
}

/// Walks through one stage, instruction by instruction, and ticks off the fields that will be patched.
class StageCheck {
public:
    StageCheck(const CCode& code, int stage) : m_code(code.Stage(stage)), m_stage(stage)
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

    /// After Run: by how many words the stack may have grown at the end, whichever jumps are taken.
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
        CountWords(WordsPushed(form));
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

/// Whether some way through these stages, one after the other, leaves the stack as it found it.
bool MayComeOutEven(const CCode& code, std::span<const int> stages)
{
    std::set<int> growths{0};
    for (const int stage : stages) {
        StageCheck check(code, stage);
        const std::optional<CodeFault> fault = check.Run();
        if (!fault)
            continue;
        if (fault->what != kUnevenStack) // it calls or returns
            return true;
        const std::set<int> earlier = std::exchange(growths, {});
        for (const int growth : check.PossibleGrowths())
            for (const int before : earlier)
                growths.insert(before + growth);
    }
    return growths.contains(0);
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
        const ByteSpan code = unit.Stage(stage);
        for (int32_t position = 0; position < std::ssize(code);) {
            const std::optional<Instruction> instruction = DecodeInstruction(code.subspan(position));
            const auto field = instruction && instruction->form->Stores()
                                   ? instruction->form->OffsetOf(FieldKind::Displacement)
                                   : std::nullopt;
            const auto isHere = [&](const VarReference& reference) {
                return reference.stage == stage && reference.offset == position + *field;
            };
            if (field && std::ranges::any_of(var.GetReferences(), isHere))
                return true;
            position += instruction ? instruction->form->Size() : 1; // padding
        }
    }
    return false;
}
