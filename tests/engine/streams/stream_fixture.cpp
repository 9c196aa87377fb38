#include "stream_fixture.h"

#include "asm/engine_dialect.h"
#include "engine/streams/poly/poly_section.h"

void TestSelector::Select(int in)
{
    m_selected = in;
    Out(0).ReLink(NewTriggerId());
}

void TestSelector::R2L_Compile(int id, int stage, CodeBuffer& code, int)
{
    In(m_selected).Compile(id, stage, code);
    AssembleCopy(In(m_selected).GetOffset(), R2L_GetOffset(0), code);
}

void TestSelector::R2L_InitData(int id, CPolySection& section, int out)
{
    if (section.IsFirstGather())
        In(m_selected).InitData(id, section);
    else
        CInstDynBase2::R2L_InitData(id, section, out);
}
