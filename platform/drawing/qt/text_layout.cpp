#include "platform/drawing/qt/text_layout.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/drawing/qt/recent_cache.h"
#include "platform/drawing/qt/typefaces.h"
#include "platform/text/qt_text.h"

#include <QCoreApplication>
#include <QFontMetricsF>
#include <QTextLayout>
#include <QtEndian>

#include <cmath>

namespace {

constexpr float kPadding = 1.0f / 6;         // ems, before and after each line
constexpr float kOverhang = 0.25f;           // ems that slanted or accented glyphs may stand out of their line
constexpr float kEndless = 4096 * kLayoutEm; // about as wide as Qt's fixed-point numbers go
constexpr float kSlack = 0.01f * kLayoutEm;  // so that a text fits a box that was measured for it

template <typename Text>
using LayoutKey = std::tuple<float, float, float, unsigned, unsigned, Alignment, Alignment, Text, Text>;
using FaceKey = std::tuple<float, int, QFont::Style, QString, QString>;

RecentCache<LayoutKey<std::string>, TextLayout> layouts(1024);
RecentCache<FaceKey, QRawFont> sizedFaces(64);

/// Qt's fonts must not outlive its application object.
void ForgetFonts()
{
    layouts.Clear();
    sizedFaces.Clear();
}

/// Every text of one face and size gets the same object, and so shares its rendered glyphs.
QRawFont SizedFace(QRawFont face, float em)
{
    return sizedFaces.Get(FaceKey{em, face.weight(), face.style(), face.familyName(), face.styleName()}, [&] {
        face.setPixelSize(em);
        return face;
    });
}

/// In the units of the layout font.
struct Line {
    QList<QGlyphRun> runs;
    float width;
    float ascent;
};

std::vector<Line> BreakLines(const QString& text, const QFont& font, Qt::LayoutDirection direction, float width,
                             float mostLines)
{
    QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setTextDirection(direction);
    option.setWrapMode(width < kEndless ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::WrapAnywhere);
    option.setUseDesignMetrics(true);
    option.setTabStopDistance(2 * kLayoutEm);

    std::vector<Line> lines;
    for (const QStringView paragraph : QStringView(text).tokenize(u'\n')) {
        QTextLayout layout(paragraph.toString().remove(u'\r'), font);
        layout.setTextOption(option);
        layout.setCacheEnabled(true);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width);
            lines.push_back({line.glyphRuns(), float(line.naturalTextWidth()), float(line.ascent())});
            if (static_cast<float>(lines.size()) >= mostLines)
                return lines;
            if (width == kEndless)
                break;
        }
    }
    return lines;
}

/// With the gap between lines that the font asks for, which Qt 6.8 leaves out.
float LineSpacing(const QFont& font, const QFontMetricsF& metrics)
{
    constexpr int kPlaceOfGap = 8;
    const QRawFont face = QRawFont::fromFont(font);
    const QByteArray header = face.fontTable("hhea");
    const qreal gap = header.size() > kPlaceOfGap + 1 ? qFromBigEndian<int16_t>(header.data() + kPlaceOfGap) : 0;
    return float(metrics.height() + std::max(metrics.leading(), gap * kLayoutEm / face.unitsPerEm()));
}

Alignment Mirrored(Alignment alignment)
{
    return alignment == Alignment::Near ? Alignment::Far : alignment == Alignment::Far ? Alignment::Near : alignment;
}

float Indent(Alignment alignment, float spareRoom)
{
    return alignment == Alignment::Centre ? spareRoom / 2 : alignment == Alignment::Far ? spareRoom : 0;
}

} // namespace

const TextLayout& TextLayout::Get(std::string_view text, const Font& font, SizeF box, const StringFormat& format)
{
    [[maybe_unused]] static const bool registered = (qAddPostRoutine(ForgetFonts), true);

    const LayoutKey<std::string_view> key{box.width,        box.height,           font.size, font.style, format.flags,
                                          format.alignment, format.lineAlignment, text,      font.family};
    return layouts.Get(key, [&] { return TextLayout(text, font, box, format); });
}

TextLayout::TextLayout(std::string_view text, const Font& font, SizeF box, const StringFormat& format)
    : m_scale(font.size / kLayoutEm)
{
    // In vertical text the right-to-left flag speaks of the columns, which, once turned, go that way by nature.
    const bool vertical = format.flags & StringFormat::kVertical;
    const bool rightToLeft = format.flags & StringFormat::kRightToLeft;
    const bool mirrorLines = rightToLeft && !vertical;
    const bool mirrorStack = vertical && !rightToLeft;

    const QFont layoutFont = LayoutFont(font);
    const QFontMetricsF metrics(layoutFont);
    const float spacing = LineSpacing(layoutFont, metrics) * m_scale;
    const float padding = kPadding * font.size;
    const bool wraps = box.width > 0 && !(format.flags & StringFormat::kNoWrap);
    const float room = wraps ? std::clamp((box.width - 2 * padding) / m_scale + kSlack, 0.0f, kEndless) : kEndless;

    if (text.ends_with('\n'))
        text.remove_suffix(1);
    std::vector<Line> lines = BreakLines(ToQString(text), layoutFont, mirrorLines ? Qt::RightToLeft : Qt::LeftToRight,
                                         room, box.height > 0 ? box.height / spacing - 0.01f : INFINITY);
    if (mirrorStack)
        std::reverse(lines.begin(), lines.end());

    m_extent.height = spacing * static_cast<float>(lines.size());
    float top =
        Indent(mirrorStack ? Mirrored(format.lineAlignment) : format.lineAlignment, box.height - m_extent.height);
    for (const Line& line : lines) {
        const float width = line.width * m_scale + 2 * padding;
        const float left = Indent(mirrorLines ? Mirrored(format.alignment) : format.alignment, box.width - width);
        const PointF baselineStart{left + padding, top + float(metrics.ascent()) * m_scale};
        for (const QGlyphRun& run : line.runs)
            AddRun(run, baselineStart - PointF{0, line.ascent * m_scale});
        AddRules(layoutFont, font.style, baselineStart, line.width * m_scale);

        const RectF ink = RectF{left, top, width, spacing}.Inflated(kOverhang * font.size);
        m_ink = m_ink.IsEmpty() ? ink : m_ink.United(ink);
        m_extent.width = std::max(m_extent.width, width);
        top += spacing;
    }
}

const std::vector<QGlyphRun>& TextLayout::Glyphs() const
{
    if (!m_glyphs) {
        m_glyphs = m_runs;
        for (QGlyphRun& run : *m_glyphs)
            run.setRawFont(SizedFace(run.rawFont(), m_scale * kLayoutEm));
    }
    return *m_glyphs;
}

const QPainterPath& TextLayout::Outlines() const
{
    if (!m_outlines) {
        m_outlines.emplace().setFillRule(Qt::WindingFill);
        for (const QGlyphRun& run : m_runs) {
            const QList<quint32> glyphs = run.glyphIndexes();
            const QList<QPointF> positions = run.positions();
            for (qsizetype i = 0; i < glyphs.size(); ++i) {
                const QTransform place(m_scale, 0, 0, m_scale, positions[i].x(), positions[i].y());
                m_outlines->addPath(place.map(run.rawFont().pathForGlyph(glyphs[i])));
            }
        }
    }
    return *m_outlines;
}

void TextLayout::AddRun(QGlyphRun run, PointF origin)
{
    QList<QPointF> positions = run.positions();
    for (QPointF& position : positions)
        position = position * m_scale + ToQt(origin);
    run.setPositions(positions);
    m_runs.push_back(run);
}

void TextLayout::AddRules(const QFont& layoutFont, unsigned style, PointF baselineStart, float width)
{
    const QFontMetricsF metrics(layoutFont);
    const auto add = [&](qreal belowBaseline) {
        m_rules.push_back({baselineStart.x, baselineStart.y + float(belowBaseline) * m_scale, width,
                           float(metrics.lineWidth()) * m_scale});
    };
    if (style & Font::kUnderline)
        add(metrics.underlinePos());
    if (style & Font::kStrikeOut)
        add(-metrics.strikeOutPos());
}
