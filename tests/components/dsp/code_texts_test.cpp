#include "asm/disassembler.h"
#include "asm/instruction_set.h"
#include "catalogue/symbol.h"
#include "engine/streams/stream_component.h"
#include "support/fixtures.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class CodeTexts : public SchematicTest {
protected:
    /// The listing of every kind that has code, by the kind's name.
    std::map<std::string_view, std::string> BuildAllKinds()
    {
        std::map<std::string_view, std::string> listings;
        for (const CSymbol* symbol : GetAllSymbols()) {
            const Recipe module = root.Module(); // one would not hold them all
            auto* inst = dynamic_cast<CInstDynBase2*>(module->AddInst(symbol->GetKind(), {}));
            EXPECT_THAT(TakeMessages(), IsEmpty()) << symbol->GetIdentifier();
            if (const CCode* code = inst ? inst->R2L_GetCode(inst->NewTriggerId(), 0) : nullptr)
                for (int stage = 0; stage < kStageCount; ++stage)
                    listings[symbol->GetIdentifier()] += ListWithBytes(code->Stage(stage));
            root->Contents().DeleteInst(*module);
        }
        return listings;
    }
};

// A text that stops early is reported. An instruction with a register that its form lacks is quieter: it becomes NOPs.
TEST_F(CodeTexts, AreUnderstoodToTheirEndWithAndWithoutSse2)
{
    const auto with = BuildAllKinds();
    const auto x87 = WithoutSse2();
    const auto without = BuildAllKinds();

    for (const auto& listings : {with, without})
        for (const auto& [kind, listing] : listings)
            EXPECT_THAT(listing, Not(HasSubstr("nop"))) << kind;

    for (const char* kind : {"Sine", "Sawtooth", "SawtoothHb", "SawtoothDb", "Triangle", "PolyToPolyInt"}) {
        EXPECT_THAT(with.at(kind), HasSubstr("cvtps2dq")) << kind;
        EXPECT_THAT(without.at(kind), Not(HasSubstr("cvtps2dq"))) << kind;
    }
}

} // namespace
