#include "components/factory.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "component_headers.h" // written by the build: see cmake/component_headers.cmake

namespace {

/// A few kinds are built as another, with that one's symbol, and are saved as the other from then on.
Kind BuiltAs(Kind kind)
{
    switch (kind) {
    case Kind::OldModule:
    case Kind::LockedModule: return Kind::Module;
    case Kind::OldSelector: return Kind::Selector;
    case Kind::OldWaveTable: return Kind::WaveTable;
    default: return kind;
    }
}

/// What the catalogue has in place of a class, for the few kinds that are only a symbol.
using none = void;

/// A plain pointer, because a unique_ptr for each of hundreds of classes takes the compiler half a minute.
template <class Class>
CInst* Build(const Placement& placement)
{
    if constexpr (std::is_void_v<Class>)
        return nullptr;
    else
        return new Class(placement);
}

using Builder = CInst* (*)(const Placement&);

constexpr auto kBuilderOfKind = [] {
    std::array<Builder, kKindSlotCount> builders{};
#define KIND(number, identifier, displayName, Class, ...) builders[number] = Build<Class>;
#include "catalogue/kinds.def"
#undef KIND
    return builders;
}();

class CatalogueFactory final : public ComponentFactory {
    std::unique_ptr<CInst> Create(Kind kind, CInstCustom& parent, Point at) const override
    {
        const CSymbol* symbol = GetSymbol(BuiltAs(kind));
        if (!symbol)
            return nullptr;
        try {
            const Builder build = kBuilderOfKind[static_cast<size_t>(symbol->GetKind())];
            return std::unique_ptr<CInst>(build({parent.GetSynth(), &parent, *symbol, at}));
        } catch (const LowMemoryFull&) {
            TellThatLowMemoryIsFull();
            return nullptr;
        }
    }
};

} // namespace

const ComponentFactory& GetComponentFactory()
{
    static const CatalogueFactory factory;
    return factory;
}
