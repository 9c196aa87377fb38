#pragma once

class CSynth;

/// How much there is within a schematic's root module.
struct Statistics {
    int modules = 0;
    int syncedModules = 0;
    int primitives = 0; ///< the components that aren't modules
    int links = 0;
    int wirelessLinks = 0;
};

Statistics CollectStatistics(CSynth& synth);
