#include "components/dsp/doubles/doubles.h"

#include "platform/text/text.h"

DoubleOperator::DoubleOperator(const Placement& placement, std::string_view laneText) : CInstDynBase2(placement)
{
    std::string text;
    for (int lane = 0; lane < kLaneCount; ++lane) // elements count words of 32 bits
        text += ReplaceAll(ReplaceAll(laneText, "#", std::to_string(lane)), "@", std::to_string(2 * lane));
    Recompile(text);
}
