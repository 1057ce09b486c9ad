// The upper right of the weapons station: the target's systems with their state, and a button for
// each that makes the gunners aim at it.
#pragma once

#include "game/station/frame/screen.h"

class SubtargetList {
public:
    explicit SubtargetList(StationScreen& screen);
    SubtargetList(const SubtargetList&) = delete;

    void setTarget(const Ship* target);  // null, or a planet: a picture takes the list's place
    void update();                       // once a pass

private:
    struct Entry {
        size_t kind;
        Ref<Resource> system;
    };

    void choose(const Entry& entry);
    bool isChosen(const Entry& entry) const;

    StationScreen& screen_;
    ImageRec noTarget_;
    Ref<const Ship> target_;
    std::vector<Entry> entries_;
};
