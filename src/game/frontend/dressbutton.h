// A look for named buttons that have no pictures of their own: amber, with round corners.
#pragma once

#include <string_view>

// For a button of the current window. It leaves the text color at its usual one.
void feDressButton(std::string_view name, std::string_view label, int font, int width, int height);
inline void feDressButtonSelf(std::string_view name, int font, int width, int height) {
    feDressButton(name, name, font, width, height);
}
