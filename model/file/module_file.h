#pragma once

#include "model/file/module_header.h"
#include "model/file/record_context.h"
#include "model/synth.h"
#include "platform/bytes.h"

/// The module file is the one document format: of the editor, of the examples, and inside exported programs.
///
/// It is one stream, either plain or as the first entry of a zip: the header, the bitmap library, the root module's
/// record, and the path to the preset manager. All functions here throw ArchiveError, in words for the user.

struct LoadedModule {
    ModuleHeader header;
    std::unique_ptr<CSynth> synth;
};

ModuleHeader ReadModuleHeader(ByteSpan file);

struct LoadOptions {
    std::string path; ///< where the bytes have one: relative file names start there
    CSerializeProgress::Report report;
    CSynth::Role role = CSynth::Role::Editor;
};

/// A new schematic, linked and compiled, which is handed out only when all of the file was read.
LoadedModule ReadModuleFile(ByteSpan file, const ComponentFactory& factory, LoadOptions options = {});
/// Has it do what it does after loading, unless it is at rest. That may open menus and edits, so a window that is to
/// show it comes first.
void StartModule(CSynth& synth);
/// Both.
LoadedModule LoadModuleFile(ByteSpan file, const ComponentFactory& factory, LoadOptions options = {});

/// The same from the disk; also throws FileError.
LoadedModule OpenModuleFile(const std::string& path, const ComponentFactory& factory,
                            CSynth::Role role = CSynth::Role::Editor);

/// All that a file will hold.
struct ModuleContent {
    ModuleHeader header;
    BitmapLibrary pictures; ///< those that the records name
    std::vector<Attachment> attachments;
    Bytes records;
};

/// Saving in two steps: the first reads the living schematic, the second takes longer, and any thread can do it.
ModuleContent ReadOut(CInstCustom& module, ModuleHeader header, CSerializeProgress::Report report = {});
Bytes MakePlainFile(const ModuleContent& content);

/// The file that has this module as its root. It is zipped unless the user's settings say otherwise.
Bytes SaveModuleFile(CInstCustom& module, ModuleHeader header, CSerializeProgress::Report report = {});
