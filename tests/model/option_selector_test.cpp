#include "catalogue/kinds.h"
#include "wiring_fixture.h"

#include "catalogue/symbol.h"
#include "model/bases/option_selector.h"
#include "model/messages/mouse_message.h"
#include "platform/files/archive.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

namespace {

using Mode = CInstOptionSelector::Mode;

struct List : CInstOptionSelector {
    List(const Placement& placement, Mode mode, StringArray names) : CInstOptionSelector(placement, mode, {})
    {
        SetOptions(std::move(names));
    }

    bool IsOptionBlocked(int option) override { return option == blocked; }

    void Click(PointF at)
    {
        CMouseMsg message{MouseCode::LeftDown, ToPointF(GetPos()) + at};
        OnSchematicClick(message);
    }

    void Load(const Bytes& record, int version = GetSchematicVersion())
    {
        ArchiveReader archive(record);
        LoadExtra(archive, version);
    }

    int blocked = kNone;
};

struct OptionSelector : WiringFixture {
    List Make(Mode mode, ::StringArray names)
    {
        return {{synth, &root, *GetSymbol(Kind::MidiIn), {2, 2}}, mode, names};
    }
};

TEST_F(OptionSelector, AClickOnARowTogglesItUnlessItIsBlocked)
{
    List list = Make(Mode::Single, {"a", "b", "c"});
    list.blocked = 0;
    EXPECT_EQ(list.GetRect(10), (Rect{10, 20, 140, 90}));
    const struct {
        PointF at;
        int selection;
    } clicks[] = {{{1, 6.25f}, 2}, {{1, 6.1f}, 2}, {{10, 5}, 2}, {{9.9f, 5}, 1}, {{1, 3}, 1}, {{0.5f, 5.7f}, -1}};
    for (const auto& [at, selection] : clicks) {
        list.Click(at);
        EXPECT_EQ(list.GetSelection(), selection) << at.x << ", " << at.y;
    }
    EXPECT_TRUE(list.IsClickArea({1, 6.1f}));
    EXPECT_FALSE(Make(Mode::Single, {}).IsClickArea({1, 3}));
}

TEST_F(OptionSelector, ItsRecordKeepsTheWidthAndWhatCanStillBeSelected)
{
    List saved = Make(Mode::Multiple, {"a", "b", "c", "d"});
    saved.SetWidth({7, 0});
    saved.Select(3);
    saved.Select(0);
    ArchiveWriter archive;
    saved.SaveExtra(archive);
    EXPECT_EQ(archive.Written(), FromHex("0000C040 00000041 02000000 00000000 03000000"));

    List loaded = Make(Mode::Multiple, {"a", "b", "c", "d"});
    loaded.blocked = 3;
    loaded.Load({}, 12);
    EXPECT_EQ(loaded.Out(0).GetPinOffset().x, 12);
    loaded.Select(1); // as when undo reads the record back
    loaded.Load(archive.Written());
    EXPECT_EQ(loaded.Out(0).GetPinOffset().x, 6);
    EXPECT_TRUE(loaded.IsOptionSelected(0) && loaded.GetSelectionCount() == 1);
    EXPECT_THROW(loaded.Load(FromHex("0000C07F 00000041 FFFFFF7F")), ArchiveError);
}

TEST_F(OptionSelector, ALongNameIsCutToItsRow)
{
    const auto picture = [&](const std::string& name) {
        return Drawn({200, 100}, [&](Graphics& graphics) { Make(Mode::Single, {name}).Draw(graphics, 10); });
    };
    EXPECT_EQ(LargestDifference(picture("A device with a very long name"), picture("A device with a very odd name")),
              0);
    EXPECT_GT(LargestDifference(picture("A device"), picture("A devise")), 0);
}

} // namespace
