#include "catalogue/kinds.h"
#include "components/factory.h"

#include "catalogue/symbol.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/files/archive.h"

#include <cxxabi.h>
#include <gtest/gtest.h>

namespace {

constexpr Point kPlace{12, 34};

std::string ClassNameOf(const CInst& inst)
{
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(inst).name(), nullptr, nullptr, nullptr), &std::free);
    return name.get();
}

bool IsBuildable(const CSymbol& symbol)
{
    return !symbol.GetClassName().empty();
}

/// Some components add connectors of their own behind the declared ones.
template <typename Connectors, typename Declaration>
void ExpectDeclared(const Connectors& connectors, std::span<const Declaration> pins)
{
    ASSERT_GE(connectors.size(), pins.size());
    for (size_t index = 0; index < pins.size(); ++index)
        EXPECT_EQ(GetConnTypeName(connectors[index]->GetType()), GetConnTypeName(pins[index].type)) << "pin " << index;
}

Bytes RecordOf(CInst& inst)
{
    ArchiveWriter archive;
    inst.SaveBin(archive);
    return {archive.Written().begin(), archive.Written().end()};
}

} // namespace

TEST(Factory, BuildsEveryKindAsTheCatalogueDescribesIt)
{
    for (const CSymbol* asked : GetAllSymbols()) {
        SCOPED_TRACE(asked->GetIdentifier());
        CSynth synth(GetComponentFactory());
        CInst* inst = synth.Root().AddInst(asked->GetKind(), kPlace);
        ASSERT_EQ(inst != nullptr, IsBuildable(*asked));
        if (!inst)
            continue;

        const CSymbol& symbol = inst->GetSymbol();
        const bool isBuiltAsAnother = asked->GetKind() == Kind::OldSelector || asked->GetKind() == Kind::OldWaveTable;
        EXPECT_EQ(&symbol != asked, isBuiltAsAnother);
        EXPECT_EQ(ClassNameOf(*inst), asked->GetClassName());
        EXPECT_EQ(inst->GetName(), symbol.GetDisplayName());
        EXPECT_EQ(inst->GetParent(), &synth.Root());
        EXPECT_EQ(inst->GetPos(), kPlace);
        ExpectDeclared(inst->Inputs(), symbol.GetInputs());
        ExpectDeclared(inst->Outputs(), symbol.GetOutputs());
    }
}

TEST(Factory, BuildsForEveryRecordAComponentThatReadsIt)
{
    for (const CSymbol* symbol : GetAllSymbols()) {
        if (!IsBuildable(*symbol))
            continue;
        SCOPED_TRACE(symbol->GetIdentifier());
        CSynth source(GetComponentFactory()), target(GetComponentFactory());
        CInst& original = *source.Root().AddInst(symbol->GetKind(), kPlace);
        const Bytes record = RecordOf(original);

        ArchiveReader archive(record);
        CInst* copy = target.Root().AddInst(Kind{archive.ReadU16()}, {});
        ASSERT_NE(copy, nullptr);
        copy->LoadBin(archive, GetSchematicVersion());
        EXPECT_EQ(archive.BytesLeft(), 0u);
        EXPECT_EQ(ClassNameOf(*copy), ClassNameOf(original));
        EXPECT_EQ(copy->GetPos(), kPlace);
    }
}

TEST(Factory, ReadsTheOtherNumbersOfAModuleAsAModule)
{
    CSynth synth(GetComponentFactory());
    for (const Kind kind : {Kind::OldModule, Kind::LockedModule}) {
        const CInst* inst = synth.Root().AddInst(kind, kPlace);
        ASSERT_NE(inst, nullptr);
        EXPECT_EQ(inst->GetKind(), Kind::Module);
    }
}

TEST(Factory, BuildsNothingForANumberWithoutAComponent)
{
    CSynth synth(GetComponentFactory());
    for (const int number : {0, 14, 381, 429, 430, 462, 463, 526, 544, kKindSlotCount, 32768, 65535})
        EXPECT_EQ(synth.Root().AddInst(static_cast<Kind>(number), kPlace), nullptr) << number;
}
