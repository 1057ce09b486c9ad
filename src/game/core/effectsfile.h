// Files of force-feedback effects (".ffe").
//
// A RIFF form "FORC" with a list "EFCT" for each effect. All numbers have 32 bits, the low byte
// first; times are microseconds, strengths go up to 10,000:
//
//     name (260 bytes)
//     size, flags, duration, sample period, gain, trigger button, its interval, number of axes,
//         has axes, has directions, has envelope, size of the kind's numbers, has those, delay
//     the kind's identifier (16 bytes), repeats
//     what it has of: the axes, their directions, the envelope, the kind's numbers
#pragma once

#include "platform/directinput.h"

#include <vector>

// In the order of the file, with an empty place for an effect that is damaged or of a kind that no
// device plays. Nothing when it is no such file.
using ForceEffects = std::vector<std::optional<ForceEffect>>;
std::optional<ForceEffects> effectsFileDecode(std::span<const uint8_t> bytes);

constexpr uint32_t effectsFileFirstKind = 0x13541C20;  // the identifiers begin so, by ForceKind
constexpr uint32_t effectsFileCartesian = 0x10, effectsFilePolar = 0x20;  // else spherical
constexpr size_t effectsFileNameSize = 260;
