/// What shapes are drawn with: pens, fonts, string formats, colours and areas, made from their parts at every pull.
#pragma once

#include "model/inst.h"
#include "model/texts/style_words.h"
#include "platform/text/text.h"

#include <array>
#include <tuple>

/// Any input that changes changes all its outputs.
class StyleMaker : public CInst {
public:
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override { TriggerOutputs(id); }
};

class CInstPen : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    enum { kColour, kThickness, kStyle };
    static constexpr float kUsualThickness = 0.2f;

    std::optional<Pen> R2L_GetPen(int id, float zoom, int out) override
    {
        const Colour colour = In(kColour).GetColor(id).value_or(kBlack);
        const float thickness = In(kThickness).GetFloat(id);
        return Pen{colour, zoom * (thickness > 0 ? thickness : kUsualThickness),
                   ParseDashStyle(In(kStyle).GetString(id))};
    }
};

class CInstFont : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    enum { kFace, kSize, kStyle, kAlternatives };

    std::optional<Font> R2L_GetFont(int id, float zoom, int out) override
    {
        if (const std::string face = In(kFace).GetString(id); !face.empty())
            m_family = HasFontFamily(face) ? face : FirstAlternative(id);
        const float size = In(kSize).GetFloat(id);
        return Font{m_family, zoom * (size > 0 ? size : 1), ParseFontStyle(In(kStyle).GetString(id))};
    }

    std::string FirstAlternative(int id) const
    {
        for (const std::string& face : SplitString(In(kAlternatives).GetString(id), ","))
            if (HasFontFamily(face))
                return face;
        return kDefaultFontFamily;
    }

    std::string m_family = kDefaultFontFamily; ///< stays while no face is asked for
};

class CInstSystemFonts : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    void L2R_Trigger(int id, int in) override
    {
        FindNewFontFamilies();
        m_families = FontFamilies();
        StyleMaker::L2R_Trigger(id, in);
    }

    const StringArray* R2L_GetStringArray(int id, int out) override { return &m_families; }
    int R2L_GetInt(int id, int out) override { return m_families.size(); }

    std::string R2L_GetString(int id, CInstReference* reference, int out) override
    {
        return JoinTexts(m_families) + "\r\n";
    }

    StringArray m_families = FontFamilies();
};

class CInstStringFormat : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    enum { kFlags, kHorizontal, kVertical };

    std::optional<StringFormat> R2L_GetStringFormat(int id, int out) override
    {
        const std::array texts{In(kFlags).GetString(id), In(kHorizontal).GetString(id), In(kVertical).GetString(id)};
        return std::apply(ParseStringFormat, texts);
    }
};

class CInstIntToColour : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    enum { kAlpha, kRed, kGreen, kBlue };

    std::optional<Colour> R2L_GetColor(int id, int out) override
    {
        const std::array channels{In(kAlpha).GetInt(id), In(kRed).GetInt(id), In(kGreen).GetInt(id),
                                  In(kBlue).GetInt(id)};
        return std::apply(Colour::FromChannels, channels);
    }
};

class CInstColourToInt : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    int R2L_GetInt(int id, int out) override
    {
        const Colour colour = In(0).GetColor(id).value_or(kTransparent);
        return std::array{colour.Alpha(), colour.Red(), colour.Green(), colour.Blue()}[out];
    }
};

class CInstFloatToArea : public StyleMaker {
public:
    using StyleMaker::StyleMaker;

private:
    enum { kX, kY, kWidth, kHeight };

    std::optional<RectF> R2L_GetArea(int id, int out) override
    {
        return RectF{In(kX).GetFloat(id), In(kY).GetFloat(id), In(kWidth).GetFloat(id), In(kHeight).GetFloat(id)};
    }
};
