#pragma once

#include "catalogue/connector_type.h"
#include "model/interface/life.h"
#include "platform/drawing/font.h"
#include "platform/drawing/pen.h"

#include <optional>
#include <vector>

class CCode;
class CInstCustom;
class CInstReference;
class CMem;
class CVLBitmap;
class DataBase;
class Image;
struct BitmapArray;
struct ColourMatrix;
struct PointArray;
struct VstParameterInfo;

using FloatArray = std::vector<float>;
using IntArray = std::vector<int>;
using StringArray = std::vector<std::string>;
using MemArray = std::vector<CMem*>;

/// Values are pulled, from right to left: R2L_GetFloat asks for the value of the output `out`.
///
/// A component answers only the pull of its output's own type; the output converts. The id names the event that caused
/// the pull. What comes as a pointer stays the source's, and holds until the source is next asked.
class InstValues : public InstLife {
public:
    /// Takes what the user typed into it, if it is a component that holds such a value.
    virtual bool PropSetValues(const StringArray& texts) { return false; }
    virtual StringArray PropGetValues() const { return {}; }
    /// An edit in reference mode answers its text, and each reference to a module around it keeps a copy of its own.
    virtual std::optional<std::string> GetRefVarText() const { return {}; }

    virtual float R2L_GetFloat(int id, int out) { return 0; }
    virtual int R2L_GetInt(int id, int out) { return 0; }
    virtual bool R2L_GetBoolean(int id, int out) { return false; }
    /// `reference` is the module reference on whose behalf the text is pulled, if any. Pass it on.
    virtual std::string R2L_GetString(int id, CInstReference* reference, int out) { return {}; }

    virtual const FloatArray* R2L_GetFloatArray(int id, int out) { return R2L_GetGraph(id, out); }
    virtual const IntArray* R2L_GetIntArray(int id, int out) { return nullptr; }
    virtual const StringArray* R2L_GetStringArray(int id, int out) { return nullptr; }
    virtual const FloatArray* R2L_GetGraph(int id, int out) { return nullptr; }
    virtual const PointArray* R2L_GetPointArray(int id, int out) { return nullptr; }

    virtual std::optional<RectF> R2L_GetArea(int id, int out) { return {}; }
    virtual std::optional<Colour> R2L_GetColor(int id, int out) { return {}; }
    virtual std::optional<Pen> R2L_GetPen(int id, float zoom, int out) { return {}; }
    virtual std::optional<Font> R2L_GetFont(int id, float zoom, int out) { return {}; }
    virtual std::optional<StringFormat> R2L_GetStringFormat(int id, int out) { return {}; }

    virtual CVLBitmap* R2L_GetVLBitmap(int id, int out) { return nullptr; }
    virtual const Image* R2L_GetBitmap(int id, int out) { return nullptr; }
    virtual const BitmapArray* R2L_GetBitmapArray(int id, int out) { return nullptr; }
    virtual ColourMatrix* R2L_GetColourMatrix(int id, int out) { return nullptr; }

    virtual CMem* R2L_GetMem(int id, int out) { return nullptr; }
    virtual const MemArray* R2L_GetMemArray(int id, int out) { return nullptr; }
    virtual const CCode* R2L_GetCode(int id, int out) { return nullptr; }
    virtual CInstCustom* R2L_GetInstCustom(int id, int out) { return nullptr; }
    virtual DataBase* R2L_GetDataBase(int id, int out) { return nullptr; }

    /// Whether a trigger will come that only passes through this component. An output knows of its owner's own.
    virtual bool R2L_HasPendingTrigger(int id, int out) { return false; }

    /// Whether its outputs answer a pull of this type too, beside the stream that they are there for.
    virtual bool AlsoGives(ConnectorType type) const { return false; }

    /// Questions to a hosted plug-in.
    virtual const VstParameterInfo* R2L_GetVstInfo(int id, int parameter, int out) { return nullptr; }
    virtual bool R2L_GetVstCanDo(int id, const std::string& ability, int out) { return false; }
};
