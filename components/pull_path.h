#pragma once

#include "model/inst.h"
#include "model/synth.h"
#include "platform/files/parse_path.h"

/// The file that an input's text names. A relative path starts at the schematic's folder.
inline std::string PullPath(CInstInput& input)
{
    CSynth& synth = input.GetOwner().GetSynth();
    return ResolvePath(input.GetString(synth.NewTriggerId()), synth.GetSchematicFolder());
}
