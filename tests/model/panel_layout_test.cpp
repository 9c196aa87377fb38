#include "model/panel/panel_layout.h"

#include "platform/files/archive.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(PanelLayout, AnAreaIsRoundedAndMadeToFit)
{
    const struct {
        Size box;
        Border border;
        RectF asked, expected;
    } cases[] = {
        {{6, 3}, Border::Shown, {0, 0, 10, 5}, {1, 1, 2, 1}},
        {{20, 10}, Border::Shown, {2.5f, 2.4f, 0.4f, 3}, {3, 2, 1, 3}},
        {{20, 10}, Border::Shown, {-3, 1, 10, 2}, {1, 1, 6, 2}}, // its right edge stays
        {{20, 10}, Border::Shown, {15, 8, 5, 4}, {12, 5, 5, 4}}, // pushed back whole
        {{20, 10}, Border::Hidden, {-0.5f, 0, 99, 99}, {-1, 0, 20, 10}},
        {{20, 10}, Border::Shown, {NAN, INFINITY, NAN, 2}, {1, 7, 1, 2}},
    };
    for (const auto& [box, border, asked, expected] : cases) {
        PanelLayout layout;
        layout.SetBox(box);
        layout.SetArea(asked, border);
        EXPECT_EQ(layout.GetArea(), expected);
    }
}

TEST(PanelLayout, OnlyAnchoredEdgesFollowTheBox)
{
    PanelLayout layout;
    layout.SetBox({20, 10});
    layout.SetArea({3, 2, 14, 4}, Border::Shown); // touches on the right alone
    layout.RecomputeAnchors(Border::Shown);
    layout.SetBox({30, 20});
    layout.ApplyEdgeAnchors(Border::Shown);
    EXPECT_EQ(layout.GetArea(), (RectF{3, 2, 24, 4}));

    ArchiveWriter record;
    layout.Save(record, Border::Shown);
    EXPECT_EQ(Bytes(record.Written()), FromHex("1e000000 14000000 04 00004040 00000040 0000c041 00008040"));
}

TEST(PanelLayout, ReadsWhatEachVersionWrote)
{
    const struct {
        int version;
        const char* record;
        Size box;
        RectF area;
    } cases[] = {
        {52, "", {6, 3}, {1, 1, 2, 1}},
        {54, "14000000 0a000000", {20, 10}, {1, 1, 2, 1}},
        {55, "14000000 0a000000 0f", {20, 10}, {1, 1, 16, 8}},
        {104, "14000000 0a000000 1f", {20, 10}, {-1, 0, 18, 10}},
        {104, "ffffff7f 00000080 00 0000c07f 0000807f 00000040 00000040", {4096, 1}, {0, 4096, 2, 2}},
    };
    for (const auto& [version, record, box, area] : cases) {
        SCOPED_TRACE(record);
        const Bytes bytes = FromHex(record);
        ArchiveReader archive(bytes);
        PanelLayout layout;
        layout.Load(archive, version);
        EXPECT_EQ(archive.BytesLeft(), 0u);
        EXPECT_EQ(layout.GetBox(), box);
        EXPECT_EQ(layout.GetArea(), area);
    }
}
