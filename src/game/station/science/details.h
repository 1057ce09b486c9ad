// What the science station knows of its contact: a picture with the state of its systems, and a
// list of four facts. A script may add lines to these, as its answer to a scan.
#pragma once

#include "game/station/frame/scrolledlist.h"

// Lines 1 to 20, of 63 characters. They stay until the contact changes; with no science station up,
// nothing happens.
void scienceSetScanLine(int line, std::string_view text);
std::vector<std::string> scienceDetailLines();  // all that is listed; nothing without a station

class ScienceDetails {
public:
    explicit ScienceDetails(const StationScreen& screen);
    ~ScienceDetails();

    void clear();                      // for a new contact
    void update(const Ship& contact);  // once a pass; the own ship stands for none

private:
    void drawReadings(const Ship& contact) const;
    void drawContact(const Ship& contact) const;

    const StationScreen& screen_;
    ScrolledList list_;
};
