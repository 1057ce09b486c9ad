// The words in which a station's screen is laid out, in pixels of 640 x 480.
//
// The game builds its controls from these tables, and tools/art paints background and sheet from
// the same ones. So the headers of this folder include nothing else of the game.
#pragma once

namespace stationLayout {

struct Box {
    int x = 0, y = 0, width = 0, height = 0;

    constexpr int right() const { return x + width; }
    constexpr int bottom() const { return y + height; }
    constexpr Box inset(int by) const { return {x + by, y + by, width - 2 * by, height - 2 * by}; }
    constexpr Box moved(int dx, int dy) const { return {x + dx, y + dy, width, height}; }
};

// The upper left corner of a picture on the station's sheet.
struct Spot {
    int x = -1, y = -1;  // -1: there is none
};

enum class Kind {
    push,
    toggle,  // a click puts it down, the next one up
    radio,   // a click puts it down, and only the station raises it
    shaped,  // a push button of which only the opaque pixels are seen and hit
};

struct Button {
    const char* name;
    Box box;
    Kind kind;
    Spot up, down;

    constexpr Button moved(int dx, int dy) const {
        return {name, box.moved(dx, dy), kind, up, down};
    }
};

// It runs from left to right. Its thumb is as high as its track.
struct Slider {
    Box track;
    Spot thumb;
    int thumbWidth = 5;
    Box percent = {track.right() + 4, track.y - 1, 32, 11};  // of a power slider
};

// It runs from top to bottom. Without a thumb it is a pair of arrows that step a number.
struct ScrollBar {
    struct Arrow {
        Box box;
        Spot normal, pressed;
    };
    Box track;
    Arrow up, down;
    Box thumb = {};  // on the sheet
};

// What a station has for the power of one system.
struct PowerControls {
    Button onOff;
    Slider slider;
    Button priority;
};

// A numbered button for each macro, with its title beside it.
struct MacroControls {
    static constexpr int rowHeight = 16;

    int count, firstKey;  // the buttons are named "F9", "F10", ... from this number on
    Button first, save;
    Box titles, message;
};

// Weeks, days, hours, minutes and seconds. A field's width includes the colon after it.
struct MissionClock {
    Box box;
    int fieldWidth, separatorWidth;

    constexpr Box number(int field) const {
        return {box.x + field * fieldWidth + 1, box.y, fieldWidth - separatorWidth, 15};
    }
    constexpr Box colonBefore(int field) const {
        return {box.x + field * fieldWidth - separatorWidth, box.y - 1, separatorWidth, 15};
    }
};

// The buttons that choose the target.
struct TargetControls {
    Button previous, dismiss, next, shorterRange, longerRange;
    const Button (&filters)[5];  // enemies, friends, neutrals, celestial bodies, all
};

// What the sensors tell of the target.
struct TargetReadout {
    Box area, noTarget;
    Spot picture;
    Box firstLine, rangeMode;
    bool showsTeamSize = false;
};

}  // namespace stationLayout
