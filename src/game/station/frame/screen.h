// The frame around every station: its background and colors, the strips that lead away from it, its
// loop, and the controls that it cuts from its sheet.
//
//     StationScreen screen(ship, Station::medical);
//     screen.addButton(layout::onOff, [&](bool down) { ... });
//     screen.show();
//     while (screen.poll()) update();
//
// A poll runs the tick, which may delete any ship. Once the station's own has gone, poll() returns
// false and no action is called any more. What was added here goes with the screen.
#pragma once

#include "base/ref.h"
#include "engine3d/rleimage.h"
#include "game/screen/namedwindows.h"
#include "game/screen/scrolldevice.h"
#include "game/screen/sheet.h"
#include "game/screen/thermo.h"
#include "game/screen/windowtext.h"
#include "game/station/layout/places.h"
#include "game/station/station.h"

#include <optional>

enum StationFont : int {
    readoutFont = 108,
    tinyFont = 110,
    stationFont10 = 111,
    stationFont12,
    stationFont14,
    stationFont18
};

struct StationText {
    int font = stationFont10;
    int role = 5;  // of stationSetRaceTextColor; 0 keeps the present text color
    TextJustify justify = justifyLeft;
};

class StationScreen : public Referable {
public:
    using Box = stationLayout::Box;
    using Button = stationLayout::Button;
    using Action = std::function<void(bool down)>;

    StationScreen(Ship* ship, Station station);
    ~StationScreen();
    StationScreen(const StationScreen&) = delete;

    // --- The loop
    enum class Ambience { own, none };
    void show(Ambience ambience = Ambience::own);  // once the controls are built
    bool poll();                                   // false: the station ends
    int key() const { return key_; }               // of the last poll
    // Called around the selection bar, for a station whose viewer would draw over it.
    void setSelectHooks(std::function<void()> before, std::function<void()> after);

    Ship* ship() const;  // null once it has gone
    char race() const { return race_; }
    std::string file(std::string_view name) const;  // "medb.gfx" becomes "vmedb.gfx"
    const ImageRec& sheet() const;                  // as the background is named, with a "b"

    // --- Buttons. An action hears of the mouse only, never of setDown.
    void addButton(const Button& button, Action action);
    void addButton(std::string_view name, const Button& button, Action action);  // one of many
    void addClick(const Button& button, std::function<void()> action);  // it acts as it comes up
    // Its action ends when the mouse leaves it, too.
    void addHeldButton(std::string_view name, const Button& button, Action action);
    // One of them is down at a time; at first the one of this index, or none for -1.
    void addRadioGroup(std::span<const Button> buttons, int down, std::function<void(int)> chosen);
    void deleteButton(std::string_view name);  // leaves the background in its place
    void setDown(std::string_view name, bool down);
    bool isDown(std::string_view name) const;
    // Cuts its pictures anew, and writes on them in black.
    void setLabel(std::string_view name, const Button& pictures, std::string_view text, int font);

    // --- Devices, with their pictures and sounds. The caller drives them (scrollDevMouse).
    [[nodiscard]] ScrollDevicePtr makeSlider(const stationLayout::Slider& slider) const;
    [[nodiscard]] ScrollDevicePtr makeScrollBar(const stationLayout::ScrollBar& bar) const;
    void addAnimation(std::string_view name, Box box);  // see file()

    // --- Drawing, into the window: it is seen after a refresh, or show()
    void print(Box box, std::string_view text, const StationText& style) const;
    // These two take the roles of stationRaceColorIndex, which lists and charts use.
    void printInColor(Box box, std::string_view text, int font, int role,
                      TextJustify justify) const;
    int color(int role) const;
    int textColor(int role) const;  // the same, bright enough for a text
    void printField(Box box, std::string_view text, const StationText& style) const;  // on black
    void clear(Box box) const;                                                        // black
    void restore(Box box) const;                                 // the background
    void drawFromSheet(stationLayout::Spot from, Box to) const;  // color 0 is left out
    void drawPicture(const Image& picture, Box to) const;        // scaled
    void drawShaded(const RleImage& picture,
                    stationLayout::Spot at) const;  // in the people's color
    // Both ends included. Its pixels are counted from 0, and each has a palette color of its own.
    void drawLine(stationLayout::Spot from, stationLayout::Spot to,
                  const std::function<uint8_t(int pixel)>& colorOf) const;
    void refresh(Box box) const;

private:
    void addStrips();
    void hear(std::string_view name, const Button& button, std::function<void(int event)> tell);
    void openSelectBar();

    Ref<Ship> ship_;
    Station station_;
    char race_;
    int window_, key_ = -1;
    bool pushedPalette_;
    bool held_ = false;  // the button under the mouse, when leaving it ends its action
    std::optional<float> ambientLight_;
    std::vector<uint8_t> background_;
    mutable std::optional<ImageRec> sheet_;
    std::vector<std::string> buttons_;
    std::vector<ThermometerPtr> animations_;
    std::function<void()> stationSelectHook_, stationSelectDoneHook_;
};

char stationRaceOf(const Ship* ship);  // in lower case; 'v' without a ship
// A button of the current window with its pictures, but no callback. Returns its id.
int stationAddButton(std::string_view name, const stationLayout::Button& button,
                     const ImageRec& sheet);
