#include "asm/running/code_runner.h"

#include "asm/backend/translation.h"
#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "asm/running/entry_stub.h"
#include "asm/running/loader.h"
#include "asm/units/code_check.h"

#include <algorithm>
#include <stdexcept>

namespace {

/// As in a sound process, whose own values lie below.
constexpr int32_t kFirstOffset = 4192;

std::unique_ptr<CCode> PlacedCopy(const CCode& original)
{
    std::unique_ptr<CCode> code = original.Clone();
    for (const auto connectors : {original.Inputs(), original.Outputs()})
        for (const CodeConnector& connector : connectors)
            if (!code->FindVar(connector.name))
                code->AddVar(std::make_unique<CVarFloat>(connector.name, 0.0f));

    if (kFirstOffset + code->DataSize() + kSpareBlockBytes > INT32_MAX)
        throw std::length_error("The variables don't fit into a data block");
    int32_t offset = kFirstOffset;
    for (const auto& var : code->Vars()) {
        code->PatchVar(*var, offset);
        offset += var->GetDataSize();
    }
    return code;
}

Bytes MakeFunction(const CCode& code, std::span<const int> stages)
{
    const auto write = [&](std::span<uint8_t> memory) {
        CodeBuffer buffer(memory);
        AssemblePrologue(buffer);
        for (const int stage : stages)
            buffer.Append(code.Stage(stage));
        AssembleEpilogue(buffer);
        return buffer.Size();
    };
    Bytes function(write({})); // without memory it only measures
    write(function);
    return function;
}

bool IsNumbered(std::string_view name, std::string_view prefix)
{
    return name.starts_with(prefix) && name != prefix &&
           name.find_first_not_of("0123456789", prefix.size()) == name.npos;
}

std::vector<std::string> ConnectorNames(const CCode& code, std::span<const CodeConnector> declared,
                                        std::string_view prefix)
{
    std::vector<std::string> names;
    for (const CodeConnector& connector : declared)
        names.push_back(connector.name);
    if (code.Inputs().empty() && code.Outputs().empty())
        for (const auto& var : code.Vars())
            if (IsNumbered(var->GetName(), prefix))
                names.push_back(var->GetName());
    return names;
}

void ThrowIfEndless(LoopNumber loop)
{
    if (loop)
        throw std::runtime_error("The code has a loop that never ends.");
}

} // namespace

CodeRunner::CodeRunner(const CCode& code)
    : m_code(PlacedCopy(code)), m_block(kFirstOffset + m_code->DataSize() + kSpareBlockBytes),
      m_initFunction(LoadCode(MakeFunction(*m_code, {&kStageInit, 1}))),
      m_sampleFunction(LoadCode(MakeFunction(*m_code, kSampleStages)))
{
    for (const auto& var : m_code->Vars())
        for (int lane = 0; lane < kLaneCount; ++lane)
            var->InitialiseLane(m_block.data(), lane);
}

CodeRunner::CodeRunner(CodeRunner&&) = default;
CodeRunner::~CodeRunner() = default;

std::vector<std::string> CodeRunner::InputNames() const
{
    return ConnectorNames(*m_code, m_code->Inputs(), "in");
}

std::vector<std::string> CodeRunner::OutputNames() const
{
    return ConnectorNames(*m_code, m_code->Outputs(), "out");
}

std::span<float> CodeRunner::Floats(std::string_view name)
{
    const CVar* var = m_code->FindVar(name);
    if (!var)
        throw std::out_of_range("The code has no variable " + std::string(name));
    return {reinterpret_cast<float*>(m_block.data() + var->GetDataOffset()), var->GetDataSize() / sizeof(float)};
}

std::span<uint32_t> CodeRunner::Bits(std::string_view name)
{
    const std::span<float> floats = Floats(name);
    return {reinterpret_cast<uint32_t*>(floats.data()), floats.size()};
}

CodeRunner::Lanes CodeRunner::Get(std::string_view name)
{
    Lanes lanes;
    std::copy_n(Floats(name).data(), kLaneCount, lanes.begin());
    return lanes;
}

void CodeRunner::Set(std::string_view name, const Lanes& lanes)
{
    std::ranges::copy(lanes, Floats(name).data());
}

void CodeRunner::RunInit()
{
    ThrowIfEndless(RunCode(m_initFunction.Entry(), m_block.Ptr(), m_counter));
}

void CodeRunner::Run(int samples)
{
    ThrowIfEndless(RunSamples(m_sampleFunction.Entry(), m_block.Ptr(), m_counter, samples, {}));
    m_counter += samples;
}

void CodeRunner::Render(std::string_view name, std::span<float> samples)
{
    const SampleTap tap{Floats(name).data(), samples.data()};
    const int32_t offset = reinterpret_cast<const uint8_t*>(tap.source) - m_block.data();
    const auto [entry, isNew] = m_translations.try_emplace(offset);
    std::unique_ptr<backend::Translation>& translation = entry->second;
    if (isNew)
        translation = backend::Translation::TryToMake({{{MakeFunction(*m_code, kSampleStages), {offset}}}, m_block});

    if (translation && translation->Accepts(m_block.data()))
        translation->Run({{{m_block.data(), samples.data(), m_counter}}}, std::ssize(samples));
    else
        ThrowIfEndless(RunSamples(m_sampleFunction.Entry(), m_block.Ptr(), m_counter, std::ssize(samples), {&tap, 1}));
    m_counter += std::ssize(samples);
}
