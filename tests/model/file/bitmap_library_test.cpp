/*
 * Checks that equal pictures share one bitmap, both in a running synth and in a saved file.
 * Components hold shared pointers to bitmaps, which the synth's store finds again by their
 * content. A file keeps its bitmaps in a list, and each component's record holds an index into it.
 */
#include "file_fixture.h"

namespace {

constexpr Colour kRed{0xFFFF0000}, kGlass{0x8000C040};

using Bitmaps = FileFixture;

// Components are counted in the order in which they were added. The cast throws if the one at this
// index isn't a Picture.
SharedBitmap BitmapOf(const CSynth& synth, int index)
{
    return dynamic_cast<Picture&>(*synth.Root().Insts()[index]).bitmap;
}

} // namespace

TEST_F(Bitmaps, KeepsEqualPicturesOnceAndOnlyWhileTheyAreUsed)
{
    CBitmapStore& library = synth.Service<CBitmapStore>();

    Picture& red = Picture::AddTo(root, kRed);
    // This compares pointers, so an equal image must give back the very bitmap that `red` holds.
    EXPECT_EQ(library.AddShared(std::make_shared<CVLBitmap>(Image({3, 2}, kRed))), red.bitmap);
    EXPECT_NE(Picture::AddTo(root, kGlass).bitmap, red.bitmap);

    // A weak pointer, so that the test doesn't keep the bitmap alive itself. `red` is gone after
    // the next line.
    const std::weak_ptr<CVLBitmap> watched = red.bitmap;
    root->Contents().DeleteInst(red);
    EXPECT_TRUE(watched.expired());
}

TEST_F(Bitmaps, AFileHoldsWhatItsComponentsShowAndNothingElse)
{
    Picture& undone = Picture::AddTo(root, kBlack);
    // The removed component still exists and keeps its black bitmap in the store, but the file
    // must not contain it.
    root->Contents().RemoveInst(undone);
    for (const Colour colour : {kRed, kGlass, kRed})
        Picture::AddTo(root, colour);
    root.Add(Picture::kKind);

    const Bytes file = Saved();
    ArchiveReader archive(file);
    ModuleHeader::Load(archive);
    // The list of bitmaps follows the header. Three pictures in two colours make two entries.
    EXPECT_EQ(archive.ReadI32(), 2);

    const auto loaded = Loaded(file);
    EXPECT_EQ(BitmapOf(*loaded, 0), BitmapOf(*loaded, 2));
    EXPECT_TRUE(BitmapOf(*loaded, 1)->IsSameImage(*BitmapOf(synth, 1)));
    EXPECT_EQ(BitmapOf(*loaded, 3), nullptr);
    EXPECT_EQ(Picture::AddTo(root, kBlack).bitmap, undone.bitmap) << "saving must leave the library as it was";
}

TEST_F(Bitmaps, AnEmptyEntryKeepsItsPlace)
{
    const Bytes png = Image({1, 1}, kRed).EncodePng();
    ArchiveWriter record;
    // The record is a count of 2, an entry of length 0, and then the length of the PNG whose bytes
    // follow.
    for (const int number : {2, 0, static_cast<int>(png.size())})
        record.WriteI32(number);
    record.WriteBytes(png);

    ArchiveReader archive(record.Written());
    BitmapLibrary library;
    library.LoadBin(archive);
    EXPECT_EQ(library.GetAt(0), nullptr);
    EXPECT_EQ(library.GetAt(1)->GetImage().Pixel(0, 0), kRed);
    EXPECT_EQ(library.GetAt(2), nullptr);
}
