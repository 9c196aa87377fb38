#pragma once

#include "components/io/presets/program_parameter.h"
#include "platform/text/encoding.h"

#include <deque>
#include <map>

/// Finds the parameters below a Preset output again, by the names that a file has for them.
class ParametersByName {
public:
    explicit ParametersByName(CInstOutput& presets)
    {
        for (ProgramParameter* parameter : ProgramParameter::Below(presets))
            m_namesakes[ToUtf8(parameter->GetParamName(CInstPresetBase::kNone))].push_back(parameter);
    }

    /// Namesakes take their turns, in the order in which they were written. Null for a name that none has.
    ProgramParameter* Next(const std::string& name)
    {
        std::deque<ProgramParameter*>& namesakes = m_namesakes[ToUtf8(name)];
        ProgramParameter* next = namesakes.empty() ? nullptr : namesakes.front();
        if (namesakes.size() > 1)
            namesakes.pop_front();
        return next;
    }

private:
    std::map<std::string, std::deque<ProgramParameter*>> m_namesakes;
};
