#pragma once

/// What, besides the text, decides how DSP code is translated.
struct DspOptions {
    bool exactFloats = false; ///< Numbers keep eight digits instead of six.
    bool sse2 = true;         ///< Array indexes are rounded by SSE2 instead of the x87.

    /// The user's settings, and this processor.
    static DspOptions Current();
};
