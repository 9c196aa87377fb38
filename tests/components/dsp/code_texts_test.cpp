#include "asm/disassembler.h"
#include "catalogue/symbol.h"
#include "engine/streams/stream_component.h"
#include "support/fixtures.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

using CodeTexts = SchematicTest;

// A text that stops early is reported. An instruction with a register that its form lacks is quieter: it becomes NOPs.
TEST_F(CodeTexts, AreUnderstoodToTheirEnd)
{
    for (const CSymbol* symbol : GetAllSymbols()) {
        const Recipe module = root.Module(); // one would not hold them all
        auto* inst = dynamic_cast<CInstDynBase2*>(module->AddInst(symbol->GetKind(), {}));
        EXPECT_THAT(TakeMessages(), IsEmpty()) << symbol->GetIdentifier();
        const CCode* code = inst ? inst->R2L_GetCode(inst->NewTriggerId(), 0) : nullptr;
        for (int stage = 0; code && stage < kStageCount; ++stage)
            EXPECT_THAT(ListWithBytes(code->Stage(stage)), Not(HasSubstr("nop"))) << symbol->GetIdentifier();
        root->Contents().DeleteInst(*module);
    }
}

} // namespace
