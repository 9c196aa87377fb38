#include "engine/streams/dialect_component.h"

#include "asm/engine_dialect.h"

CInstDynBase::CInstDynBase(const Placement& placement) : CInstDynBase2(placement)
{
    SetCode(std::make_unique<CCode>()); // for the variables alone
}

void CInstDynBase::AddFloatDecl(std::string name, float value)
{
    GetCode()->AddVar(std::make_unique<CVarFloat>(std::move(name), value));
}

void CInstDynBase::CompileStage(int id, int stage, CodeBuffer& code)
{
    CInstDynBase2::CompileStage(id, stage, code);
    if (m_texts[stage].empty())
        return;

    std::vector<NamedOffset> names;
    for (const auto& variable : GetCode()->Vars())
        names.push_back({variable->GetName(), variable->GetDataOffset()});
    for (int out = 0; out < OutputCount(); ++out)
        names.push_back({GetOutputVariable(out), R2L_GetOffset(out)});
    for (int in = 0; in < InputCount(); ++in)
        names.push_back({GetInputVariable(in), GetInputOffset(in)});
    AssembleText(m_texts[stage], names, code);
}
