// The pictures of menus, dialogs and pointers.
#pragma once

#include "tools/art/hulls.h"
#include "tools/formats/fonts.h"

#include <map>
#include <string>

namespace make {

using Pictures = std::map<std::string, Picture>;  // by path, such as "gfx/main"

struct Lettering {
    FontSource title, label;
};

Pictures paintMenu(const Hull& flagship, const Lettering&);
Pictures paintDialogs();

Pictures paintPointers();

// A menu button that comes to life, once, when the menu first opens: 135 x 25.
std::vector<Picture> paintUnfoldingButton();

// What a button is, and what it looks like in each of its states.
enum class Press { up, under, down, disabled };  // `under` the pointer
void paintButton(Canvas&, Area, Press, Ramp accent);
void paintPanel(Canvas&, Area);  // dark, flat, with a light edge above and left

}  // namespace make
