#include "drawing_fixture.h"

#include "model/bitmaps/stored_image.h"
#include "model/messages/point_array.h"
#include "model/wiring/link.h"
#include "platform/drawing/colour_matrix.h"
#include "platform/files/files.h"
#include "platform/system/programs.h"
#include "support/fixtures.h"
#include "support/sound/stream_rig.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>

#include <cmath>

using namespace testing;

namespace {

constexpr Colour kGreen{0xFF00FF00}, kGlass{0x40123456};

class Pictures : public DrawingFixture {
protected:
    /// Red and green above, blue and white below.
    static Image Quarters(Colour last = kWhite)
    {
        Image picture({32, 32});
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x)
                picture.SetPixel(x, y, std::array{kRed, kGreen, kBlue, last}[y / 16 * 2 + x / 16]);
        return picture;
    }

    /// String boxes have a record, unlike the fixture's constants.
    CInst* Text(const std::string& text) { return &*root.Add(Kind::String).Holding(text); }
    static void Change(CInst* fed, int in, const std::string& text)
    {
        fed->In(in).Links().front()->Start().GetOwner().PropSetValues({text});
    }
    CInst* Trigger(CInst* inst, int in)
    {
        inst->L2R_Trigger(NewId(), in);
        return inst;
    }
    CInst* Loaded(const Image& picture, Kind kind = Kind::Bitmap)
    {
        WriteFile(folder / "given.png", picture.EncodePng());
        return Trigger(Add(kind, {Text(folder / "given.png")}), 1);
    }
    static Image PictureOf(CInst* inst)
    {
        const Image* picture = inst->R2L_GetBitmap(inst->NewTriggerId(), 0);
        return picture ? *picture : Image();
    }
    CInst* Twin(const CSynth& other, const CInst* inst) { return other.Root().Insts()[inst->GetIndexInParent()].get(); }

    ScratchFolder folder;
};

TEST_F(Pictures, GoToAndComeFromTheFilesOfAnotherProgram)
{
    for (const std::string format : {"png", "jpeg", "bmp", "gif", "tiff"}) {
        SCOPED_TRACE(format);
        const bool keepsAlpha = format == "png" || format == "gif" || format == "tiff";
        const Image picture = Quarters(format == "gif" ? kTransparent : keepsAlpha ? kGlass : kWhite);
        const auto expectTheSame = [&](const std::string& file) {
            const Image read = PictureOf(Trigger(Add(Kind::BitmapLoad, {Text(file)}), 1));
            for (const Point at : {Point{4, 4}, {27, 4}, {4, 27}, {27, 27}})
                EXPECT_LE(Difference(read.Pixel(at.x, at.y), picture.Pixel(at.x, at.y)), format == "jpeg" ? 6 : 0);
        };
        Trigger(Add(Kind::BitmapSave, {Loaded(picture, Kind::BitmapLoad), Text(folder / "ours"), {}, Text(format)}), 2);
        ASSERT_TRUE(RunProgram({"convert", format + ':' + (folder / "ours"), folder / "read.png"}));
        expectTheSame(folder / "read.png");
        ASSERT_TRUE(RunProgram({"convert", folder / "given.png", format + ':' + (folder / "theirs")}));
        expectTheSame(folder / "theirs");
    }
}

TEST_F(Pictures, KeepTheColourOfAFaintPixel)
{
    CInst* bitmap = Loaded(Quarters(kGlass));
    EXPECT_EQ(PictureOf(bitmap).Pixel(27, 27), kGlass);
    EXPECT_EQ(PictureOf(Twin(*Reloaded(), bitmap)).Pixel(27, 27), kGlass);
}

TEST_F(Pictures, ADamagedOrEnormousFileLeavesTheOldOne)
{
    std::vector<Bytes> files{FromHex("424D 00000000 00000000 36000000 28000000 30750000 30750000 0100 1800")};
    files[0].resize(100);
    for (const char* format : {"png", "jpeg", "bmp", "gif", "tiff"}) {
        Bytes& file = files.emplace_back(Quarters().Encode(*FindImageFormat(format)));
        file.resize(file.size() - file.size() / 5);
    }
    for (const Kind kind : {Kind::Bitmap, Kind::BitmapLoad}) {
        CInst* holder = Loaded(Image({2, 2}, kRed), kind);
        for (const Bytes& file : files) {
            WriteFile(folder / "given.png", file);
            EXPECT_EQ(PictureOf(Trigger(holder, 1)), Image({2, 2}, kRed)) << ToHex(ByteSpan(file).first(4));
            EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("given.png is damaged")));
        }
    }
}

TEST_F(Pictures, AreNotSavedForALinkThatIsMade)
{
    CInst* save = Add(Kind::BitmapSave, {Loaded(Quarters()), Text(folder / "new.png"), Add(Kind::TriggerButton)});
    EXPECT_FALSE(FileExists(folder / "new.png"));
    Trigger(save, 2);
    EXPECT_TRUE(FileExists(folder / "new.png"));
}

TEST_F(Pictures, ASaveThatFailsSaysSo)
{
    Trigger(Add(Kind::BitmapSave, {Loaded(Quarters()), Text(folder / "no/such/folder.png")}), 2);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("folder.png")));
}

TEST_F(Pictures, AreSharedUntilOneIsChangedAndComeBackAsThemselves)
{
    root->Contents().DeleteInst(*view);
    CInst *first = Loaded(Quarters()), *second = Loaded(Quarters()), *edited = Loaded(Quarters());
    root->Connect(Text("")->Out(0), second->In(1));
    Trigger(Add(Kind::SetPixel, {edited, Text("3"), Text("5"), Text("Black")}), 4);
    Image changed = Quarters();
    changed.SetPixel(3, 5, kBlack);

    WriteFile(folder / "given.png", Image({1, 1}, kRed).EncodePng()); // undo must not load it
    const UndoPoint whole(synth);
    root->Contents().RemoveInst(*second);
    Trigger(edited, 1);
    whole.Return();

    const auto loaded = Reloaded();
    for (const CSynth* schematic : {&synth, loaded.get()}) {
        EXPECT_EQ(PictureOf(Twin(*schematic, second)), Quarters());
        EXPECT_EQ(PictureOf(Twin(*schematic, edited)), changed);
        EXPECT_EQ(Twin(*schematic, first)->R2L_GetVLBitmap(0, 0), Twin(*schematic, second)->R2L_GetVLBitmap(0, 0));
    }
}

TEST_F(Pictures, AnArrayKeepsItsGapsAndItsJpegsThroughSaving)
{
    root->Contents().DeleteInst(*view);
    CInst* array = Add(Kind::BitmapArrayFromBitmap, {Loaded(Quarters()), Text("-1"), {}, Text("jpeg")});
    CInst* picker = Add(Kind::BitmapGetAt, {array, Text("3")});
    CInst* unsaved = Trigger(Add(Kind::BitmapSampleAndHold, {Loaded(Quarters()), {}, Text("none")}), 1);
    for (const char* index : {"-1", "2000000000", "3"}) {
        Change(array, 1, index);
        Trigger(array, 2);
    }
    EXPECT_EQ(array->R2L_GetBitmapArray(0, 0)->size(), 4);
    EXPECT_EQ(PictureOf(unsaved), Quarters());

    const auto loaded = Reloaded();
    EXPECT_LE(Difference(PictureOf(Twin(*loaded, picker)).Pixel(27, 4), kGreen), 6);
    EXPECT_TRUE(PictureOf(Twin(*loaded, unsaved)).IsNull());
    EXPECT_EQ(SaveModuleFile(loaded->Root(), {}).size(), SaveModuleFile(*root, {}).size());
}

TEST_F(Pictures, AreDrawnScaledCutAndRecoloured)
{
    CInst* picture = Loaded(Quarters());
    const auto drawn = [&](Kind kind, std::vector<Feed> feeds) {
        CInst* start = NewView();
        feeds.insert(feeds.begin(), start);
        Add(kind, feeds);
        return Paint(start);
    };
    EXPECT_EQ(InkOf(drawn(Kind::BitmapDraw, {{}, picture})), (Rect{0, 0, 40, 40})); // at 10 pixels for 8
    const Image faint = drawn(Kind::BitmapDraw, {RectF{1, 1, 8, 8}, picture, 128});
    EXPECT_EQ(InkOf(faint), (Rect{10, 10, 80, 80}));
    EXPECT_LE(Difference(faint.Pixel(70, 30), kGreen.WithAlpha(128)), 1);

    CInst* swap = Trigger(Add(Kind::ColourMatrix, {"0,0,1,0,0, 0,1,0,0,0, 1,0,0,0,0, 0,0,0,1,0, 0,0,0,0,1"}), 1);
    CInst* greener = Add(Kind::ColourMatrixSet, {swap, 4, 1, 0.2});
    EXPECT_EQ(drawn(Kind::BitmapDrawTransform, {{}, picture, greener}).Pixel(5, 5), Colour{0xFF0033FF});
    const RectF all{0, 0, 10, 10}, blueQuarter{0, 16, 16, 16};
    EXPECT_EQ(drawn(Kind::BitmapArea, {picture, blueQuarter, all}), Image({100, 100}, kBlue));
    EXPECT_EQ(drawn(Kind::BitmapArea, {picture, blueQuarter, all, swap}), Image({100, 100}, kRed));

    // What was recoloured is kept, but not beyond a change.
    Add(Kind::BitmapDrawTransform, {view, all, picture, swap});
    Paint(view);
    Trigger(Add(Kind::SetPixel, {picture, 0, 0, kGreen}), 4);
    EXPECT_EQ(Paint(view).Pixel(0, 0), kGreen);
}

TEST_F(Pictures, AMatrixTakesWhatItCanRead)
{
    const std::string identity = "1,0,0,0,0,0,1,0,0,0,0,0,1,0,0,0,0,0,1,0,0,0,0,0,1";
    const struct {
        std::string text;
        bool success;
        float first;
    } cases[] = {{" -2e" + identity + " , ", true, -20},
                 {"", false, 1},
                 {"3, 0, x", false, 3},
                 {"4" + identity + ",5", false, 41},
                 {"nan", false, 1}};
    for (const auto& [text, success, first] : cases) {
        CInst* matrix = Trigger(Add(Kind::ColourMatrix, {text.c_str()}), 1);
        ColourMatrix expected;
        expected.entries[0] = first;
        EXPECT_EQ(matrix->Out(1).GetBoolean(NewId()), success) << text;
        EXPECT_EQ(*Add(Kind::ColourMatrixSet, {matrix, 5, -1, 9.0})->R2L_GetColourMatrix(NewId(), 0), expected) << text;
    }
}

TEST_F(Pictures, AreMadeByAViewAndTakenApartByPixel)
{
    CInst* made = Add(Kind::BitmapCreate, {100, 50, 10.0});
    root->Connect(made->Out(1), Add(Kind::FilledRectangle, {{}, RectF{1, 1, 3, 2}, kRed})->In(0));
    EXPECT_EQ(InkOf(PictureOf(Trigger(made, 3))), (Rect{10, 10, 31, 21}));

    CInst* over = Add(Kind::DrawToBitmap, {made});
    root->Connect(over->Out(1), Add(Kind::FilledRectangle, {{}, RectF{0, 0, 1, 1}, kBlue})->In(0));
    EXPECT_EQ(PictureOf(Trigger(over, 2)).Pixel(7, 7), kBlue);
    EXPECT_EQ(PictureOf(made).Pixel(7, 7), kTransparent);

    Trigger(Add(Kind::SetPixel, {made, 1, 0, kGlass}), 4);
    EXPECT_EQ(Trigger(Add(Kind::GetPixel, {made, 1, 0}), 3)->R2L_GetColor(0, 0), kGlass);
    EXPECT_EQ(Trigger(Add(Kind::GetPixel, {made, 100, 0}), 3)->R2L_GetColor(0, 0), kBlack);

    CInst *apart = Add(Kind::BitmapToArgb, {made}), *together = Add(Kind::ArgbToBitmap, {100, 50});
    for (int channel = 0; channel < 4; ++channel)
        root->Connect(apart->Out(channel), together->In(2 + channel));
    EXPECT_EQ(apart->R2L_GetIntArray(0, 1)->at(1), 0x12);
    EXPECT_EQ(PictureOf(together), PictureOf(made));

    for (const auto& [scale, size] : {std::pair(0.35, Size{35, 17}), {1e9, {}}, {-1, {}}, {NAN, {}}}) {
        CInst* measure = Add(Kind::BitmapSize, {Trigger(Add(Kind::BitmapResize, {made, scale}), 2)});
        EXPECT_EQ((Size{measure->Out(0).GetInt(NewId()), measure->Out(1).GetInt(NewId())}), size) << scale;
    }
}

// Graphs

class Graphs : public DrawingFixture {
protected:
    static constexpr RectF kArea{1, 1, 8, 8};

    Image Graph(Kind kind, FloatArray values, std::vector<Feed> rest)
    {
        Probe& source = Probe::AddTo(*root, {}, {ConnectorType::FloatArray});
        source.floats = std::move(values);
        CInst* start = NewView();
        rest.insert(rest.begin(), {start, &source, kArea});
        Add(kind, rest);
        return Paint(start);
    }
    CInst* RedPen() { return Add(Kind::Pen, {kRed}); }
};

TEST_F(Graphs, PutEachValueInItsPlace)
{
    FloatArray levels;
    for (int i = 0; i < 9000; ++i)
        levels.push_back(i % 3 - 1);
    const struct {
        Image picture;
        std::vector<Point> inked, blank;
    } cases[] = {
        {Graph(Kind::GraphDots, {1, 0, -1}, {kRed, 0.3}), {{10, 10}, {50, 50}, {90, 90}}, {{30, 30}}},
        {Graph(Kind::GraphDots, {0, 1}, {kRed, 0.3, 0}), {{10, 90}, {90, 10}}, {{10, 50}}},
        {Graph(Kind::GraphDots, {0}, {kRed, 0.3}), {}, {{10, 50}}},
        {Graph(Kind::GraphDots, levels, {kRed, 0.1}), {{40, 10}, {40, 50}, {40, 90}}, {{40, 30}, {40, 70}}},
        {Graph(Kind::OldGraphLines, {1, 1, 1, 1}, {RedPen()}), {{12, 10}, {68, 10}}, {{73, 10}}},
        {Graph(Kind::GraphLines, {0, 1, 0}, {RedPen()}), {{30, 50}, {70, 50}}, {{50, 80}}},
        {Graph(Kind::GraphLines, {0, 0, 1, 0, 0}, {RedPen(), 1, 1}), {{50, 50}, {82, 12}}, {{50, 12}}},
        {Graph(Kind::GraphLines, {0, 1, 0}, {RedPen(), 0, 0, 1}), {{27, 45}}, {{30, 50}}},
        {Graph(Kind::GraphLines, {1, 1}, {RedPen(), 1, 0, 0, 1}), {{50, 30}}, {{50, 70}}},
        {Graph(Kind::GraphLines, {1, 1}, {RedPen(), 1, 0, 0, 3}), {{50, 10}}, {{50, 30}}},
        {Graph(Kind::GraphLines, {1, 1, NAN}, {RedPen()}), {}, {{30, 10}}},
    };
    for (int number = 0; const auto& [picture, inked, blank] : cases) {
        for (const Point at : inked)
            EXPECT_GT(picture.Pixel(at.x, at.y).Alpha(), 100) << number << ": " << at.x << ", " << at.y;
        for (const Point at : blank)
            EXPECT_LT(picture.Pixel(at.x, at.y).Alpha(), 100) << number << ": " << at.x << ", " << at.y;
        ++number;
    }
    const Image blend = Graph(Kind::GraphLines, {1, 1}, {RedPen(), 0, 0, 0, 2});
    EXPECT_NEAR(blend.Pixel(50, 85).Alpha(), 30, 1);
    EXPECT_GT(blend.Pixel(50, 13).Alpha(), 230);
}

TEST_F(Graphs, OneSpikeInAHundredThousandValuesShows)
{
    for (const int index : {1, 25'003, 99'998}) {
        FloatArray values(100'000);
        values[index] = index % 2 ? 1 : -1;
        const Image picture = Graph(Kind::GraphLines, values, {RedPen(), 1});
        EXPECT_NEAR(InkOf(picture).height, 42, 2) << index;
        EXPECT_GT(picture.Pixel(std::lround(10 + index * 80e-5), index % 2 ? 15 : 85).Alpha(), 100) << index;
    }
}

TEST_F(Graphs, ALineThroughManyPointsLooksLikeOneThroughFew)
{
    const auto zigzag = [](int pointsPerLeg) {
        return Drawn({100, 100}, [&](Graphics& graphics) {
            const PointF corners[] = {{-9, 5}, {20, 40}, {40, 3}, {50, 3}, {50, 30}, {90, 50}};
            Path path;
            for (size_t leg = 1; leg < std::size(corners); ++leg)
                for (int i = 0; i <= pointsPerLeg; ++i)
                    path.LineTo(corners[leg - 1] + (corners[leg] - corners[leg - 1]) * (float(i) / pointsPerLeg));
            graphics.Clip(RectF{0, 0, 90, 90});
            graphics.PrependTransform(Transform::Scaling(1.5f, 1.5f));
            graphics.DrawPath({.colour = kRed.WithAlpha(200), .width = 1.6f, .join = LineJoin::Round}, path);
            graphics.SetSmoothing(Smoothing::None);
            graphics.FillPath(kBlue.WithAlpha(60), path);
        });
    };
    EXPECT_EQ(zigzag(100).Pixel(60, 30), kBlue.WithAlpha(60));
    EXPECT_LT(LargestDifference(zigzag(100), zigzag(1)), 70); // in the inner corners; half a pixel off makes 100
}

TEST_F(Graphs, APointArrayRunsFromTheBottomLeft)
{
    struct Points : WithConnectors<CInst> {
        using WithConnectors::WithConnectors;
        const PointArray* R2L_GetPointArray(int, int) override { return &points; }
        PointArray points{{0, 1, 0}, {0, 1}};
    };
    CInst* points = &*AddOwn<Points>(root, std::vector<ConnectorType>(), std::vector{ConnectorType::PointArray});
    for (const int centred : {0, 1}) {
        CInst* start = NewView();
        Add(Kind::PointArrayLines, {start, kArea, points, RedPen(), centred});
        EXPECT_GT(Paint(start).Pixel(70, 30).Alpha(), 100);
        EXPECT_EQ(Paint(start).Pixel(30, 70).Alpha() > 100, !centred);
    }
}

} // namespace
