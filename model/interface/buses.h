#pragma once

#include "model/interface/streams.h"

using BusName = const std::string&;

/// A bus carries many named elements over one link. Each operation here is the twin of one for a plain connector, with
/// the element's name in front.
class InstBuses : public InstStreams {
public:
    virtual void R2L_BusGetNames(int id, StringArray& names, int out) {}

    virtual float R2L_BusGetFloat(BusName bus, int id, int out) { return 0; }
    virtual int R2L_BusGetInt(BusName bus, int id, int out) { return 0; }
    virtual std::string R2L_BusGetString(BusName bus, int id, int out) { return {}; }
    virtual const FloatArray* R2L_BusGetFloatArray(BusName bus, int id, int out) { return nullptr; }
    virtual const IntArray* R2L_BusGetIntArray(BusName bus, int id, int out) { return nullptr; }
    virtual const StringArray* R2L_BusGetStringArray(BusName bus, int id, int out) { return nullptr; }
    virtual const FloatArray* R2L_BusGetGraph(BusName bus, int id, int out) { return nullptr; }
    virtual std::optional<RectF> R2L_BusGetArea(BusName bus, int id, int out) { return {}; }
    virtual std::optional<Colour> R2L_BusGetColor(BusName bus, int id, int out) { return {}; }
    virtual std::optional<Pen> R2L_BusGetPen(BusName bus, int id, float zoom, int out) { return {}; }
    virtual ColourMatrix* R2L_BusGetColourMatrix(BusName bus, int id, int out) { return nullptr; }
    virtual void L2R_BusTriggerId(BusName bus, int id, int in) {}

    virtual void R2L_BusSetInOutType(BusName bus, int id, ConnectorType type, int out) {}

    virtual void R2L_BusAllocateOffsets(BusName bus, int id, DataLayout& layout, int out) {}
    virtual int R2L_BusGetOffset(BusName bus, int out) { return 0; }
    virtual void R2L_BusCompile(BusName bus, int id, int stage, CodeBuffer& code, int out) {}
    virtual void R2L_BusInitData(BusName bus, int id, CPolySection& section, int out) {}
    virtual void R2L_BusInitSound(BusName bus, int id, CSoundProcess& process, int lane, int out) {}
    virtual void R2L_BusGetCompileInsts(BusName bus, int id, InstList& found, int out) {}
    virtual void L2R_BusGetCompileInsts(BusName bus, int id, InstList& found, int in) {}
    virtual void L2R_BusReLink(BusName bus, int id, int in) {}
};
