#pragma once

#include "model/interface/types.h"

class CodeBuffer;
class CPolySection;
class CSoundProcess;
class DataLayout;

/// Streams are not pulled but compiled. Each pass walks upstream from a sink with an id of its own, and a component
/// serves an id once: so a shared source emits its code once, and a feedback loop ends.
class InstStreams : public InstTypes {
public:
    /// Places the outputs and variables in the data block.
    virtual void R2L_AllocateOffsets(int id, DataLayout& layout, int out) {}
    virtual int R2L_GetOffset(int out) { return 0; }
    /// Appends one stage's machine code, behind that of the sources.
    virtual void R2L_Compile(int id, int stage, CodeBuffer& code, int out) {}
    /// Collects of what is heard the envelopes, and the code that has to be initialised.
    virtual void R2L_GetEnvelopes(int id, CPolySection& section, int out) {}

    // These call no sources: the compiler goes through DataLayout::Starters.

    /// Tells a poly section what a new voice must set up.
    virtual void InitData(CPolySection& section) {}
    /// Writes one lane's starting values.
    virtual void InitSound(int id, CSoundProcess& process, int lane) {}

    /// Collect, in both directions, the components of a section that own compiled code.
    virtual void R2L_GetCompileInsts(int id, InstList& found, int out) {}
    virtual void L2R_GetCompileInsts(int id, InstList& found, int in) {}

    /// The streams upstream have changed, as when a selector has switched. The sinks compile them, and voices play on.
    virtual void L2R_ReLink(int id, int in) {}
    /// Whether a value that an input takes may be heard as a stream further on.
    virtual bool HandsOnControls(int in) const { return false; }
    /// A link upstream has come or gone. Only a Signal Analyser heeds it: what plays is compiled after each edit.
    virtual void L2R_RelinkInLinksChanged(int id, int in) = 0;
};
