#include "components/dsp/classes.h"

#include "components/dsp/conversions/conversions.h"
#include "components/dsp/conversions/packing.h"
#include "components/dsp/conversions/probes.h"
#include "components/dsp/delays/delays.h"
#include "components/dsp/doubles/doubles.h"
#include "components/dsp/envelopes/adsr.h"
#include "components/dsp/envelopes/envelope_control.h"
#include "components/dsp/filters/biquads.h"
#include "components/dsp/filters/dezippers.h"
#include "components/dsp/filters/glide.h"
#include "components/dsp/frames/frames.h"
#include "components/dsp/maths/arithmetic.h"
#include "components/dsp/maths/comparisons.h"
#include "components/dsp/maths/pitch_to_freq.h"
#include "components/dsp/maths/table_maths.h"
#include "components/dsp/memory/buffers.h"
#include "components/dsp/memory/inspection.h"
#include "components/dsp/memory/pieces.h"
#include "components/dsp/memory/wave_array.h"
#include "components/dsp/oscillators/counter.h"
#include "components/dsp/oscillators/generators.h"
#include "components/dsp/oscillators/lfos.h"
#include "components/dsp/oscillators/wavetable_oscillators.h"
#include "components/dsp/samples/wave_array_readers.h"
#include "components/dsp/samples/wave_readers.h"
#include "components/dsp/samples/wave_table.h"
#include "components/dsp/samples/wave_writers.h"
#include "components/dsp/sections/brackets.h"
#include "components/dsp/sections/placeholders.h"
#include "components/dsp/wave_files/sfz.h"
#include "components/dsp/wave_files/wave_files.h"
#include "components/dsp/wave_files/wavetable_file.h"

std::span<const ClassEntry> GetDspClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstClockCycles),
        CLASS(CInstD2I),
        CLASS(CInstD2S),
        CLASS(CInstDCounter),
        CLASS(CInstDezip),
        CLASS(CInstDezip2),
        CLASS(CInstDynAdd),
        CLASS(CInstDynAddInt),
        CLASS(CInstDynDAdd),
        CLASS(CInstDynDMult),
        CLASS(CInstDynDSub),
        CLASS(CInstDynDelay),
        CLASS(CInstDynDelaySample),
        CLASS(CInstDynDiv),
        CLASS(CInstDynFilter2P2Z),
        CLASS(CInstDynFilterCoefs),
        CLASS(CInstDynGreater),
        CLASS(CInstDynGreaterEqual),
        CLASS(CInstDynImpulse),
        CLASS(CInstDynLess),
        CLASS(CInstDynLessEqual),
        CLASS(CInstDynMathCosine),
        CLASS(CInstDynMathSine),
        CLASS(CInstDynMathTan),
        CLASS(CInstDynMax),
        CLASS(CInstDynMin),
        CLASS(CInstDynMult),
        CLASS(CInstDynOneOverX),
        CLASS(CInstDynRamp),
        CLASS(CInstDynSine),
        CLASS(CInstDynSub),
        CLASS(CInstFilterLP),
        CLASS(CInstFloatArrayToMem),
        CLASS(CInstFloatToPoly),
        CLASS(CInstFrameSine),
        CLASS(CInstFrameToPoly),
        CLASS(CInstFrameTriangle),
        CLASS(CInstGlide),
        CLASS(CInstIntArrayToMem),
        CLASS(CInstIntToPolyInt),
        CLASS(CInstLeftOut),
        CLASS(CInstMemArrayGetAt),
        CLASS(CInstMemArraySetAt),
        CLASS(CInstMemArrayToStream),
        CLASS(CInstMemArrayToStream2),
        CLASS(CInstMemCreate),
        CLASS(CInstMemGetAt),
        CLASS(CInstMemReadByte),
        CLASS(CInstMemStereoToFloatArray),
        CLASS(CInstMemToInt),
        CLASS(CInstMemToMemArray),
        CLASS(CInstMemToMipmap),
        CLASS(CInstMemWriteByte),
        CLASS(CInstMonoCounter),
        CLASS(CInstMonoTest),
        CLASS(CInstMonoToFloat),
        CLASS(CInstMonoToGraph2),
        CLASS(CInstMonoWaveWrite),
        CLASS(CInstMonoWaveWrite1),
        CLASS(CInstMonoWaveWriteByte),
        CLASS(CInstOSdown),
        CLASS(CInstPack),
        CLASS(CInstPitchToFreq),
        CLASS(CInstPolyADSR2),
        CLASS(CInstPolyADSR2Trig),
        CLASS(CInstPolyADSRsr),
        CLASS(CInstPolyADSRsrStage),
        CLASS(CInstPolyIntToPoly),
        CLASS(CInstPolySRamp),
        CLASS(CInstPolySSine),
        CLASS(CInstPolySaw),
        CLASS(CInstPolySaw2),
        CLASS(CInstPolySawDB),
        CLASS(CInstPolySawNI),
        CLASS(CInstPolyToFrame),
        CLASS(CInstPolyToPoly),
        CLASS(CInstPolyToPolyInt),
        CLASS(CInstPolyTri),
        CLASS(CInstPolyWaveRead),
        CLASS(CInstPolyWaveRead2),
        CLASS(CInstPolyWaveReadByte),
        CLASS(CInstPolyWaveReadHop),
        CLASS(CInstPolyWaveReadInt),
        CLASS(CInstPolyWaveReadMono),
        CLASS(CInstPolyWaveReadNibbles),
        CLASS(CInstRightOut),
        CLASS(CInstS2D),
        CLASS(CInstSFZ),
        CLASS(CInstStreamDelay),
        CLASS(CInstTableCustomUser),
        CLASS(CInstTableReadUser),
        CLASS(CInstUnpack),
        CLASS(CInstWaveFile),
        CLASS(CInstWaveFileMem),
        CLASS(CInstWaveFileMemArray),
        CLASS(CInstWavetableFileMem),
        CLASS(CInstWriteWave),
    };
    // clang-format on
    return kClasses;
}
