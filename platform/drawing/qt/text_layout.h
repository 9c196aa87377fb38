#pragma once

#include "platform/drawing/font.h"
#include "platform/drawing/geometry.h"

#include <QGlyphRun>
#include <QPainterPath>

#include <optional>

/// A text broken into lines and aligned in a box whose top left corner is the origin. The lines always run
/// horizontally here; vertical text is turned by the caller.
class TextLayout {
public:
    /// Laying out is slow and panels repeat themselves, so layouts are kept. The answer is good until the next call.
    static const TextLayout& Get(std::string_view text, const Font& font, SizeF box, const StringFormat& format);

    TextLayout(std::string_view text, const Font& font, SizeF box, const StringFormat& format);

    /// The room that the lines take, padding included.
    SizeF Extent() const { return m_extent; }

    /// A box around everything that is painted.
    const RectF& Ink() const { return m_ink; }

    /// The glyphs for Qt's cache of rendered glyphs: fast, but good only for small, upright text.
    const std::vector<QGlyphRun>& Glyphs() const;

    /// The glyphs as shapes, for every other case.
    const QPainterPath& Outlines() const;

    /// Underlines and strike-outs.
    const std::vector<RectF>& Rules() const { return m_rules; }

private:
    void AddRun(QGlyphRun run, PointF origin);
    void AddRules(const QFont& layoutFont, unsigned style, PointF baselineStart, float width);

    float m_scale; ///< From the layout font to pixels.
    SizeF m_extent;
    RectF m_ink;
    std::vector<QGlyphRun> m_runs; ///< Positions in pixels, but faces still at the em of the layout font.
    std::vector<RectF> m_rules;
    mutable std::optional<std::vector<QGlyphRun>> m_glyphs;
    mutable std::optional<QPainterPath> m_outlines;
};
