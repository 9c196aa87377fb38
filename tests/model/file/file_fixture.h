#pragma once

#include "model/bitmaps/bitmap_store.h"
#include "model/file/module_file.h"
#include "model/file/record_context.h"
#include "model/recipe.h"
#include "platform/files/settings.h"

#include <gtest/gtest.h>

/// A component that keeps a picture in the schematic's library.
class Picture : public CInst {
public:
    static constexpr Kind kKind = Kind::Bitmap;
    using CInst::CInst;

    /// With a picture of one colour.
    static Picture& AddTo(const Recipe& module, Colour colour);

    void SaveExtra(ArchiveWriter& archive) override { archive.WriteI32(archive.Context()->pictures.IndexOf(bitmap)); }
    void LoadExtra(ArchiveReader& archive, int) override
    {
        bitmap = archive.Context()->pictures.GetAt(archive.ReadI32());
    }

    SharedBitmap bitmap;
};

/// An empty schematic that also knows Pictures, and plain files, which a test can take apart.
class FileFixture : public testing::Test {
protected:
    static const ComponentFactory& Factory();

    Bytes Saved(const ModuleHeader& header = {}) { return SaveModuleFile(*root, header); }
    static std::unique_ptr<CSynth> Loaded(ByteSpan file) { return LoadModuleFile(file, Factory()).synth; }

    /// Nested modules with panels, wireless links, a reference, pictures, and a linked component of every kind.
    void FillWithEverything();

    ScopedValue<bool> plainFiles{GetAppSettings().fileCompression, false};
    CSynth synth{Factory()};
    Recipe root{synth};
};
