#include "code/dsp/options.h"

#include "platform/settings.h"

DspOptions DspOptions::Current()
{
    // The program itself doesn't start without SSE2.
    return {.exactFloats = GetAppSettings().displayExactFloats, .sse2 = true};
}
