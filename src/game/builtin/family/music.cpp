// Music, ambient sound and discs.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x815C, "musicSetSong", 1, result},
    {0x815D, "musictransong", 1, none},
    {0x817D, "shipsetcombatmusicdelay", 1, none},
    {0x818B, "showcredits", 0, none},
    {0x818C, "checkcd", 1, result},
    {0x8238, "musicrestart", 0, none},
    {0x8240, "musicstop", 0, none},
    {0x824B, "musicFade", 1, none},
    {0x825A, "setProperCD", 1, none},
    {0x825F, "pausePlayerShipAmbientsWhenMoviePlays", 1, none},
    {0x8260, "playAmbientSound", 2, none},
    {0x8261, "stopAmbientSound", 1, none},
    {0x8263, "setGameArea", 1, none},
};

}  // namespace

std::span<const BuiltinRow> musicBuiltins() { return rows; }
