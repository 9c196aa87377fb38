#pragma once

/// Code comes in four stages. Stage 0 runs once, when a section starts. For every sample, stage 1 of all its
/// components runs, then stage 2 of all, then stage 3: that is how a feedback loop gets its delay.
inline constexpr int kStageInit = 0;
inline constexpr int kStage1 = 1;
inline constexpr int kStage2 = 2;
inline constexpr int kStage3 = 3;
inline constexpr int kStageCount = 4;

inline constexpr int kSampleStages[] = {kStage1, kStage2, kStage3};

constexpr bool IsStage(int number)
{
    return number >= 0 && number < kStageCount;
}
