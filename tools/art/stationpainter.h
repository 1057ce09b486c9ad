// Paints a station's background and its sheet in the manner of one people.
//
// It takes the places of src/game/station/layout/, from which the game builds the controls. The
// game writes on black and clears fields to black, so whatever it draws belongs inside a panel.
// A station's group calls paintStation once: see groups/medical.cpp, and docs/stations.md.
#pragma once

#include "game/station/layout/places.h"
#include "tools/art/group.h"

namespace make {

using stationLayout::Box;

constexpr Area areaOf(Box box) { return {box.x, box.y, box.width, box.height}; }

struct StationLettering {
    FontSource small, label, title;  // lines of 10, 13 and 26 pixels
};

enum class Align { left, centre, right };

// What a button shows. A blank one is for the game to write on.
enum class Sign { none, power, priority, lock, left, right, up, down, plus, minus, cross };
struct ButtonFace {
    ButtonFace(const char* words = "") : text(words) {}
    ButtonFace(Sign shown, bool red = false) : sign(shown), danger(red) {}

    std::string_view text;
    Sign sign = Sign::none;
    bool danger = false;
};

class StationPainter {
public:
    // The name is that of its pictures without the people's letter, such as "med".
    StationPainter(const People& whose, const StationLettering& lettering, std::string_view name);

    // --- The background, which begins as the people's wall
    void wall(Box box);
    void title(Box box, std::string_view text);  // the people's name too, from a height of 44 on
    void edgeHints();                            // where the two strips lead; paint them last
    // Black glass in a frame. A heading takes the upper 20 pixels.
    void panel(Box box, std::string_view heading = {});
    void heading(Box box, std::string_view text, Align align = Align::left);  // more in that band
    void label(Box box, std::string_view text, Align align = Align::centre);  // small and quiet
    void field(Box box);  // a thin frame around what the game draws
    void gauge(Box box);  // the same, with a scale under it
    void rule(Box box);   // a quiet line
    void emblem(Box box) { emblem(back, box); }

    // --- Controls: their pictures go on the sheet, their frames on the background. It is an error
    // when two different pictures meet on the sheet.
    void button(const stationLayout::Button& place, const ButtonFace& face = {});
    void slider(const stationLayout::Slider& place);
    void scrollBar(const stationLayout::ScrollBar& place);
    void powerControls(const stationLayout::PowerControls& place);
    void macroControls(const stationLayout::MacroControls& place);
    void targetControls(const stationLayout::TargetControls& place);
    void missionClock(const stationLayout::MissionClock& place);  // the units under its numbers
    void putOnSheet(stationLayout::Spot spot, const Canvas& picture);
    Canvas buttonPicture(int width, int height, bool down, const ButtonFace& face) const;

    // --- Further files, named without the people's letter
    void addPicture(std::string_view name, const Canvas& picture);
    void addAnimation(std::string_view name, const std::vector<Canvas>& frames, int frameMs);

    // --- For a station's own drawing
    Ink panelInk(int step) const { return ink(people.panel, step); }    // 0 to 17
    Ink accentInk(int step) const { return ink(people.accent, step); }  // 0 to 15
    void write(Canvas& canvas, const FontSource& font, Box box, std::string_view text, Ink colour,
               Align align, int spacing = 0) const;

    void emblem(Canvas& canvas, Box box) const;

    Made finish();

    const People& people;
    const StationLettering& letters;
    Canvas back{640, 480};

private:
    void shape(Canvas& canvas, Box box, int corner, Ink colour) const;

    std::string name_;
    Canvas sheet_{640, 640};
    int sheetWidth_ = 0, sheetHeight_ = 0;
    Files files_;
    bool faulty_ = false;
};

// For each of the peoples whose letters are given.
Made paintStation(std::string_view name, const std::function<void(StationPainter&)>& paint,
                  std::string_view peopleLetters = "vandcm");

}  // namespace make
