#include "components/gui/displays/display_base.h"

#include "catalogue/symbol.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"

#include <cmath>

namespace {

/// At a zoom of 10, its plot is 310 by 180 pixels from (50, 10).
class Display : public CInstDispBase {
public:
    Display(CSynth& synth, std::vector<float> values, const PlotStyle& style = {})
        : CInstDispBase({synth, &synth.Root(), *::GetSymbol(Kind::WaveDisplay), {}}, style), m_values(std::move(values))
    {
    }

    Image Picture()
    {
        return Drawn({400, 200}, [&](Graphics& g) { Draw(g, 10); });
    }

private:
    std::span<const float> GetValues() const override { return m_values; }

    std::vector<float> m_values;
};

/// Only the dots are yellow.
bool HasDot(const Image& image, Point at)
{
    const Colour colour = image.Pixel(at.x, at.y);
    return colour.Green() > 180 && colour.Blue() < 150;
}

using DisplayBase = SchematicTest;

TEST_F(DisplayBase, PutsEachValueInItsPlace)
{
    const struct {
        std::vector<float> values;
        PlotStyle style;
        std::vector<Point> dots;
    } cases[] = {
        {{1, -1, 0.5f, 0, 0, 0}, {}, {{50, 10}, {112, 190}, {174, 55}}},
        {{0, 1, 0}, {.centred = false}, {{50, 190}, {205, 10}}},
        {{0, 1, 0}, {.centred = false, .topMargin = 2, .bottomMargin = 1}, {{50, 180}, {205, 30}}},
        {{0, 1, -1, 0, 0}, {.logX = true}, {{50, 100}, {298, 10}, {329, 190}}},
        {{0.5f}, {}, {{50, 55}}},
        {{INFINITY, 0.5f, NAN}, {}, {{205, 55}}},
    };
    for (const auto& [values, style, dots] : cases) {
        const Image image = Display(synth, values, style).Picture();
        for (const Point dot : dots)
            EXPECT_TRUE(HasDot(image, dot)) << dot.x << ", " << dot.y;
    }
}

TEST_F(DisplayBase, ShowsASinglePeakAmongManyValues)
{
    std::vector<float> values(100'001);
    values[50'000] = 1;
    EXPECT_TRUE(HasDot(Display(synth, values).Picture(), {205, 10}));
}

TEST_F(DisplayBase, KeepsItsSizeInItsRecordAndRefusesASenselessOne)
{
    const auto loadedSize = [&](const ArchiveWriter& record) {
        Display display(synth, {});
        ArchiveReader reader(record.Written());
        display.LoadExtra(reader, GetSchematicVersion());
        return display.GetRect(2).GetSize();
    };
    Display resized(synth, {});
    resized.SetWidth({60, 12});
    ArchiveWriter record;
    resized.SaveExtra(record);
    EXPECT_EQ(loadedSize(record), (Size{120, 24}));

    ArchiveWriter hostile;
    hostile.WriteFloat(NAN);
    hostile.WriteFloat(1e30f);
    EXPECT_EQ(loadedSize(hostile), (Size{20, 500}));
}

} // namespace
