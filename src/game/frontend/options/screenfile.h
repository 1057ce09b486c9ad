// Screen files (".oef"): one control a line, and comments from "#" on.
//
//     Slider "Music" 32 120 180 24 MusicVolume
//
// That is kind, one blank, caption, x, y, width, height and option. A Comment ends after y, a Gfx
// (its caption names a picture) before the option. Keyconfig's width is the controller map, 0 to 2.
#pragma once

#include "game/frontend/options/registry.h"

#include <optional>
#include <string>
#include <vector>

enum class OptionsControlKind {
    button,
    slider,
    checkbox,
    listbox,  // these three show nothing: listbox, textinput, anim
    comment,
    textinput,
    gfx,
    anim,
    keyconfig,
    joyconfig,
    statistic,
    movieSoundTest,
};

struct OptionsControl {
    std::string caption;
    OptionsControlKind kind = OptionsControlKind::comment;
    int x = 0, y = 0, w = 0, h = 0;
    const OptionsRegistryRow* row = nullptr;  // null for comments and pictures
};

// Wrong lines are told and left out. Nothing when the file can't be opened.
std::optional<std::vector<OptionsControl>> optionsLoadScreenFile(std::string_view fileName);
