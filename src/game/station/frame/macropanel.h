// The controls for a ship's macros, of power or of repair: a button applies one, or, after "Save",
// stores the present settings in it. A click on a title lets the player change it.
//
// Titles reach the files with a save, and when the panel goes.
#pragma once

#include "game/screen/listdevice.h"
#include "game/station/frame/screen.h"

class MacroPanel {
public:
    struct Store {
        std::function<std::string(const Ship*, int number)> title;
        std::function<void(Ship*, int number)> apply;
        std::function<bool(const Ship*, int number, std::string_view title)> save;
        std::function<bool(const Ship*, std::span<const std::string>)> saveTitles;
    };

    MacroPanel(StationScreen& screen, const stationLayout::MacroControls& place, Store store);
    ~MacroPanel();
    MacroPanel(const MacroPanel&) = delete;

    void hear();         // after each poll
    void drawMessage();  // with each redraw
    void release();      // the player has changed a setting: no macro is in force, or about to be

private:
    std::string buttonName(int number) const;
    void showChosen(int number);
    void choose(int number);
    void beginEdit(int number);
    void commitEdit();

    StationScreen& screen_;
    stationLayout::MacroControls place_;
    Store store_;
    std::vector<std::string> titles_;
    ListDevicePtr list_;
    std::optional<size_t> edited_;
    std::string editText_;
    bool saveMode_ = false, renamed_ = false;
    const char* notice_ = "";
    double noticeUntil_ = 0;  // real time
};
