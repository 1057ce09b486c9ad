// Where things are on each model: its guns, its name, and the parts that can be shot off.
#pragma once

#include "tools/paint/carving.h"

#include <string_view>

namespace make {

struct Layout {
    // A name plate runs along the ship. One without a width is left out.
    struct Plate {
        float x = 0, front = 0, back = 0, width = 0;
    };

    std::string_view model;
    Vector bow = {}, stern = {}, port = {}, starboard = {};  // where the guns are
    Plate top = {}, bottom = {};
    std::vector<Box> parts = {};  // what lies in the first is D01, and so on
};

const Layout* findLayout(std::string_view model);

}  // namespace make
