// A full-screen picture with colours of its own, over whatever was there.
//
// The colour tables and the palette of the screen below come back when it goes.
#pragma once

#include "game/picture/images.h"
#include "Wbx/windows.h"

#include <array>
#include <string>
#include <string_view>

class PictureScreen {
public:
    // In front, and current. The colour shows where no picture covers it.
    explicit PictureScreen(std::string_view windowName, int color = 0);
    ~PictureScreen();
    PictureScreen(const PictureScreen&) = delete;
    PictureScreen& operator=(const PictureScreen&) = delete;

    // Puts a picture into the window and makes the colour tables those of its palette.
    void setPicture(const Image& picture, const ImagePalette& palette);
    void showAtOnce();
    void fadeIn();
    void fadeOut();

    // Over everything, and the windows below don't hear the mouse.
    static constexpr WindowFlags windowFlags{WindowFlag::topLayer, WindowFlag::modal};

private:
    std::string name_;
    int windowBefore_;
    std::array<uint8_t, 768> paletteBefore_;
    bool pushed_;
};
