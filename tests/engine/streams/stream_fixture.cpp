#include "stream_fixture.h"

#include "asm/engine_dialect.h"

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

void TestSelector::R2L_GetEnvelopes(int id, CPolySection& section, int)
{
    In(m_selected).GetEnvelopes(id, section);
}
