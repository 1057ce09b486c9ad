// The framed windows of conversations and messages, and how scripts want them to look.
//
// All sizes are pixels of the screen. A place or size of 0 is worked out from the text.
#pragma once

#include "game/screen/windowtext.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

using DialogText = std::optional<std::string>;  // a missing title takes no room; an empty one does

struct DialogWindowLook {
    int x = 0, y = 0, width = 0, height = 0;
    std::string frame;         // a picture of 3 x 3 cells
    std::optional<int> color;  // 15 bits; fills a window without a frame
    int justification = justifyLeft;

    int widthOrUsual() const;
    int colorIndex() const;
};

struct DialogArrow {
    int x = 0, y = 0;
    std::array<std::string, 4> pictures;  // up, pressed, under the pointer, disabled
    bool flag = false;
};

struct DialogLook {
    DialogWindowLook reply, option;
    int borderX = 7, borderY = 7, spacing = 5;
    DialogArrow scrollUp, scrollDown;
};
const DialogLook& dialogLook();

void dialogSetReplyWindow(int x, int y, int width, int height, std::string_view frame);
void dialogSetOptionWindow(int x, int y, int width, int height, std::string_view frame);
void dialogSetBorder(int x, int y);  // whatever is asked for, it becomes that of the game's frame
void dialogSetScrollUp(DialogArrow arrow);
void dialogSetScrollDown(DialogArrow arrow);
void dialogSetSpacing(int pixels);
void dialogSetOptionColor(float red, float green, float blue);
void dialogSetReplyColor(float red, float green, float blue);
void dialogSetOptionFlags(int justification);
void dialogSetReplyFlags(int justification);

constexpr int dialogCentered = -1;
// A window of the window system with a title and a text in the current font, or 0. y counts on a
// screen of 480 lines.
int dialogOpenWindow(const DialogText& title, const DialogText& text, int y, bool show,
                     int justification);
int dialogCreateFramedWindow(int x, int y, int width, int height, int color,
                             std::string_view frame);  // or -1
// Without a frame that can be loaded the window is filled with the color.
void dialogPaintFrame(int window, std::string_view frame, int color, bool bevel);
void dialogShowWindow(int window);
bool dialogClicked();  // anywhere

// Another font of the named windows until the end of a block.
class DialogFont {
public:
    explicit DialogFont(int font) : before_(nwinGetFont()) { nwinSetFont(font); }
    ~DialogFont() { nwinSetFont(before_); }
    DialogFont(const DialogFont&) = delete;
    DialogFont& operator=(const DialogFont&) = delete;

private:
    int before_;
};
