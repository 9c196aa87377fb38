#include "asm/assembler.h"

#include "asm/code_buffer.h"
#include "asm/reading/grammar.h"

#include <algorithm>
#include <map>

namespace {

/// Visits the statements with the stage that each stands in. Behind a switch to a stage that doesn't exist, only
/// declarations count.
template <class Visit>
void ForEachStatement(const Reading& reading, Visit visit)
{
    int stage = kStage1;
    for (const Statement& statement : reading.statements) {
        const Role role = statement.form->GetRole();
        if (role == Role::Stage)
            stage = statement.operands.immediate;
        else if (IsStage(stage) || (role != Role::Instruction && role != Role::Label))
            visit(statement, stage);
    }
}

/// The first pass: how long each stage will be, and where its labels will lie.
AsmSizes Measure(const Reading& reading)
{
    AsmSizes sizes{.stop = reading.stop};
    ForEachStatement(reading, [&sizes](const Statement& statement, int stage) {
        if (statement.form->GetRole() == Role::Instruction)
            sizes.stages[stage] += statement.form->Size();
        else if (statement.form->GetRole() == Role::Label)
            sizes.labels.push_back({std::string(statement.operands.name), stage, sizes.stages[stage]});
    });
    return sizes;
}

/// The second pass: writes the code, makes the variables, and notes every place that must be patched later.
class CAssCode {
public:
    static std::unique_ptr<CCode> Assemble(const Reading& reading)
    {
        CAssCode pass(Measure(reading));
        ForEachStatement(reading, [&pass](const Statement& statement, int stage) {
            pass.Take(*statement.form, statement.operands, stage);
        });
        return pass.Finish();
    }

private:
    /// A stage being written, in memory of the measured size.
    struct Stage {
        explicit Stage(int32_t size) : bytes(size) {}

        Bytes bytes;
        CodeBuffer buffer{bytes};
        /// Its own only: the offset of a label elsewhere could lead into the middle of an instruction.
        std::map<std::string, int32_t, std::less<>> labels;
    };

    explicit CAssCode(const AsmSizes& sizes)
        : m_stages{Stage(sizes.stages[0]), Stage(sizes.stages[1]), Stage(sizes.stages[2]), Stage(sizes.stages[3])}
    {
        for (const AsmLabel& label : sizes.labels)
            m_stages[label.stage].labels.emplace(label.name, label.offset);
    }

    void Take(const Form& form, const Operands& operands, int stage)
    {
        using Mode = ArrayFill::Mode;
        switch (form.GetRole()) {
        case Role::Instruction: return Encode(form, operands, stage);
        case Role::Float: return DeclareFloat(operands);
        case Role::Int: return DeclareInt(operands);
        case Role::ZeroArray: return DeclareArray(operands, {});
        case Role::FilledArray: return DeclareArray(operands, {.mode = Mode::Value, .value = operands.firstReal});
        case Role::RandomArray:
            return DeclareArray(operands,
                                {.mode = Mode::Random, .minimum = operands.firstReal, .maximum = operands.secondReal});
        case Role::Input: return m_code->AddInput({std::string(operands.name), form.ConnectorType()});
        case Role::Output: return m_code->AddOutput({std::string(operands.name), form.ConnectorType()});
        case Role::Label:
        case Role::Stage:
        case Role::Refused: return;
        }
    }

    template <class Var, class... Values>
    CVar& Add(std::string_view name, Values... values)
    {
        CVar& var = m_code->AddVar(std::make_unique<Var>(std::string(name), values...));
        m_firstOfName.emplace(var.GetName(), &var);
        return var;
    }

    void DeclareFloat(const Operands& operands) { Add<CVarFloat>(operands.name, operands.firstReal); }

    void DeclareInt(const Operands& operands)
    {
        if (operands.table != SharedTable::None)
            m_code->AddTableRef({operands.table, TableRef::kInVariable, static_cast<int32_t>(m_code->Vars().size())});
        Add<CVarInt>(operands.name, operands.ImmediateOrAddress());
    }

    void DeclareArray(const Operands& operands, ArrayFill fill)
    {
        Add<CVarFloatArray>(operands.name, operands.immediate, fill);
    }

    void Encode(const Form& form, Operands operands, int stage)
    {
        CodeBuffer& buffer = m_stages[stage].buffer;
        const int32_t start = buffer.Size();

        if (form.Has(Slot::JumpTarget)) {
            const auto label = m_stages[stage].labels.find(operands.name);
            if (label == m_stages[stage].labels.end())
                return buffer.Append(Bytes(form.Size(), kNop));
            operands.displacement = label->second - (start + form.Size());
        }
        if (CVar* var = VariableOf(form, operands.name))
            if (const auto field = form.OffsetOf(FieldKind::Displacement))
                var->AddReference({start + *field, static_cast<uint8_t>(operands.digit), static_cast<uint8_t>(stage)});
        if (operands.table != SharedTable::None)
            if (const auto field = form.OffsetOf(FieldKind::Immediate32))
                m_code->AddTableRef({operands.table, stage, start + *field});

        form.Encode(operands, buffer);
    }

    /// The variable that an instruction names, if it names one. A new name becomes a variable that starts at zero.
    CVar* VariableOf(const Form& form, std::string_view name)
    {
        if (name.empty() || form.Has(Slot::JumpTarget))
            return nullptr;
        if (const auto known = m_firstOfName.find(name); known != m_firstOfName.end())
            return known->second;
        if (form.Has(Slot::KnownVariable))
            return nullptr;
        return form.Has(Slot::DoubleVariable) ? &Add<CVarDouble>(name, 0.0) : &Add<CVarFloat>(name, 0.0f);
    }

    std::unique_ptr<CCode> Finish()
    {
        for (int number = 0; number < kStageCount; ++number) {
            // The stage's size is what this pass wrote, not what the first one promised.
            Stage& stage = m_stages[number];
            stage.bytes.resize(stage.buffer.Size());
            m_code->SetStage(number, std::move(stage.bytes));
        }
        return std::move(m_code);
    }

    std::array<Stage, kStageCount> m_stages;
    std::map<std::string_view, CVar*> m_firstOfName;
    std::unique_ptr<CCode> m_code = std::make_unique<CCode>();
};

/// The units of the texts seen so far. Typing, and texts that hold addresses, bring new ones for ever: so it starts
/// afresh when it has grown large.
class AssemblyCache {
public:
    const Assembly& Get(std::string_view text)
    {
        if (const auto found = m_assemblies.find(text); found != m_assemblies.end())
            return found->second;

        if (m_textBytes > kMaxTextBytes)
            *this = {};
        m_textBytes += text.size();
        const Reading reading = ReadAsmText(text);
        return m_assemblies.emplace(text, Assembly{CAssCode::Assemble(reading), reading.stop}).first->second;
    }

private:
    static constexpr size_t kMaxTextBytes = 4 << 20;

    std::map<std::string, Assembly, std::less<>> m_assemblies;
    size_t m_textBytes = 0;
};

} // namespace

Assembly AssembleAsmCode(std::string_view text)
{
    static AssemblyCache cache;
    const Assembly& known = cache.Get(text);
    return {known.code->Clone(), known.stop};
}

AsmSizes MeasureAsmCode(std::string_view text)
{
    return Measure(ReadAsmText(text));
}

int FindInText(std::string_view text, int stage, int32_t offset)
{
    const Reading reading = ReadAsmText(text);
    int32_t size = 0, place = 0;
    ForEachStatement(reading, [&](const Statement& statement, int itsStage) {
        if (itsStage != stage || size > offset || statement.form->GetRole() != Role::Instruction)
            return;
        size += statement.form->Size();
        place = reading.LexemesOf(statement).front().begin;
    });
    return place;
}

void AssembleAsmSnippet(std::string_view text, CodeBuffer& buffer)
{
    const Reading reading = ReadAsmText(text, Comments::NotAllowed);
    const std::unique_ptr<CCode> code = CAssCode::Assemble(reading);
    buffer.Append(code->Stage(kStage1));

    const auto switchesStage = [](const Statement& statement) { return statement.form->GetRole() == Role::Stage; };
    if (reading.stop || !code->Vars().empty() || std::ranges::any_of(reading.statements, switchesStage))
        buffer.MarkIncomplete();
}
