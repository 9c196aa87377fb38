#include "components/factory.h"

#include "catalogue/symbol.h"
#include "code/classes.h"
#include "components/data/classes.h"
#include "components/dsp/classes.h"
#include "components/gui/classes.h"
#include "components/io/classes.h"
#include "engine/classes.h"
#include "model/module/module.h"
#include "platform/memory/low_memory.h"

#include <array>
#include <unordered_map>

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

class CatalogueFactory final : public ComponentFactory {
public:
    CatalogueFactory()
    {
        std::unordered_map<std::string_view, ClassEntry> classByName;
        for (const ClassEntry& entry : GetAllComponentClasses())
            classByName[entry.name] = entry;
        for (const CSymbol* symbol : GetAllSymbols())
            m_classByKind[static_cast<size_t>(symbol->GetKind())] = classByName[symbol->GetClassName()];
    }

    std::unique_ptr<CInst> Create(Kind kind, CInstCustom& parent, Point at) const override
    {
        const CSymbol* symbol = GetSymbol(BuiltAs(kind));
        if (!symbol || !CanBuild(*symbol))
            return nullptr;
        try {
            return ClassOf(*symbol).create({parent.GetSynth(), &parent, *symbol, at});
        } catch (const LowMemoryFull&) {
            TellThatLowMemoryIsFull();
            return nullptr;
        }
    }

    bool CanBuild(const CSymbol& symbol) const { return ClassOf(symbol).create != nullptr; }

private:
    const ClassEntry& ClassOf(const CSymbol& symbol) const
    {
        return m_classByKind[static_cast<size_t>(symbol.GetKind())];
    }

    std::array<ClassEntry, kKindSlotCount> m_classByKind{}; ///< empty where there is none
};

const CatalogueFactory& TheFactory()
{
    static const CatalogueFactory factory;
    return factory;
}

} // namespace

const ComponentFactory& GetComponentFactory()
{
    return TheFactory();
}

std::vector<ClassEntry> GetAllComponentClasses()
{
    std::vector<ClassEntry> all;
    for (const auto folder : {GetModelClasses(), GetEngineClasses(), GetCodeClasses(), GetDspClasses(), GetGuiClasses(),
                              GetDataClasses(), GetIoClasses()})
        all.insert(all.end(), folder.begin(), folder.end());
    return all;
}

std::vector<const CSymbol*> GetUnbuiltSymbols()
{
    std::vector<const CSymbol*> unbuilt;
    for (const CSymbol* symbol : GetAllSymbols())
        if (!symbol->GetClassName().empty() && !TheFactory().CanBuild(*symbol))
            unbuilt.push_back(symbol);
    return unbuilt;
}
