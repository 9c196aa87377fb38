#pragma once

#include "model/interface/presets.h"
#include "model/wiring/connector.h"

#include <memory>

struct ArrayMix;
struct StreamMix;

/// Where a component pulls its values from. Without links every pull answers the neutral value: 0, false, nothing.
class CInstInput : public Connector {
public:
    CInstInput(CInst& owner, const Pin& pin);
    ~CInstInput();

    // One entry for each pull: GetFloat(id), GetPen(id, zoom), Compile(id, stage, code) and so on.
#define PULL(operation, Entry, Result, parameters, ...) Result Entry parameters;
#define PUSH(...)
#include "model/wiring/routes.def"

    std::string GetString(int id)
    {
        return GetString(id, nullptr);
    }
    /// For a text that a loop has made too long: the links freeze for the rest of the journey.
    void GiveUpOnText();

    /// None without links.
    ConnectorType GetFirstSourceType() const;

    /// Tells the owner. A value that has just been linked arrives at once, as by a trigger.
    void OnLinkChanged();

private:
    /// The rule for arrays: several are added element by element, into an array of the input's own.
    template <class Call>
    auto ElementWise(const LinkList& links, Call call);

    bool TakesStreams() const;
    /// Null unless there are several streams to add.
    StreamMix* Mix();

    std::unique_ptr<ArrayMix> m_arrayMix;
    std::unique_ptr<StreamMix> m_streamMix;
};
