// Lines that the crew speaks, from the speech synthesiser of this machine, as an intercom sounds.
#pragma once

#include "tools/formats/sound.h"

#include <optional>
#include <string>

namespace make {

constexpr float spokenLufs = -15.5f;  // every line is as loud as the others: see loudness.h

// Nothing when espeak-ng is not installed: the game shows such lines as text.
std::optional<Samples> speak(std::string_view who, const std::string& words);

}  // namespace make
