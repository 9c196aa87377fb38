#pragma once

#include "model/module/module.h"
#include "platform/bytes.h"

/// The modules that the program carries as resources. Their recipes are in resources/.
enum class ModuleResource {
    EditControl = 184,
    ColourControl = 185,
    PushButton = 186,
    CheckBox = 187,
    DropList = 188,
    Dezipper = 198,
};

inline constexpr char kModuleResourceType[] = "MODULE";

/// A resource's bytes: the length of the module's record, its version, and the record.
Bytes SaveModuleResource(CInstCustom& module);

/// Fills an empty module. It stays empty when the program lacks the resource.
void FillFromResource(CInstCustom& module, ModuleResource id);

/// A module without a parent, as a component's row on a properties panel. It isn't live until its owner says so.
std::unique_ptr<CInstCustom> LoadModuleResource(ModuleResource id, CInst& owner);
