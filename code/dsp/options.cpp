#include "code/dsp/options.h"

#include "asm/instruction_set.h"
#include "platform/files/settings.h"

DspOptions DspOptions::Current()
{
    return {.exactFloats = GetAppSettings().displayExactFloats, .sse2 = HasSse2()};
}
