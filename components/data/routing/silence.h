#pragma once

/// What an output reads that nothing is routed to: in the head of every data block, where nothing is ever written.
inline constexpr int kSilenceOffset = 4096;
