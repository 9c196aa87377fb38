/// An export is one file that needs nothing of ours beside it:
///
///     a program    the player, then a module block
///     a plug-in    the stub, then the player, then a module block
///
/// Both functions throw std::runtime_error, in words for the user, and then leave no file. So does a report that
/// cancels.
#pragma once

#include "app/export/plugin_identity.h"
#include "model/file/module_file.h"

struct PluginOptions {
    PluginIdentity identity;
    std::string folder;
};

/// What a module's "VST Plugin Info" says; for the rest the title, the module's connectors and the user's settings.
/// What makes sound of MIDI is proposed as an instrument even while it has too few outputs for one.
PluginOptions ProposePluginOptions(const CInstCustom& module, const std::string& title);

/// Empty when its connectors are those of an instrument.
std::string WhyNoInstrument(const CInstCustom& module);

/// Empty when a host finds parameters in it, through which alone it keeps a plug-in's settings.
std::string WhyNoSettings(const CInstCustom& module);

/// Throws when the module's connectors aren't those of a plug-in, or of an instrument.
void CheckPluginPins(const CInstCustom& module, bool asInstrument);

void ExportExe(CInstCustom& module, const ModuleHeader& header, const std::string& path,
               const CSerializeProgress::Report& report = {});
void ExportVst(CInstCustom& module, const ModuleHeader& header, const PluginOptions& options, const std::string& path,
               const CSerializeProgress::Report& report = {});
