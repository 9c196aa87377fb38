#include "code/dsp/options.h"

#include "asm/instruction_set.h"
#include "platform/settings.h"

DspOptions DspOptions::Current()
{
    return {.exactFloats = GetAppSettings().displayExactFloats, .sse2 = HasSse2()};
}
