// A ship's banks, as the weapons and the engineering station show and set them.
//
// A bank is the shields or a group of weapons. Its arcs are the systems right below it, each of
// which is off, charging, or overloaded in four steps.
#pragma once

#include "game/station/frame/screen.h"
#include "game/station/layout/banks.h"

enum class WeaponChargeState { off, charge, overload };

WeaponChargeState weaponChargeState(const Resource* arc);  // by its request
int weaponOverloadLevel(const Resource* arc);              // 0 to 3: from 125% to 200%

std::vector<Resource*> stationBanksOf(const Ship& ship);        // the shields first
std::vector<Resource*> stationPartsOf(const Resource* system);  // without its damage areas
std::array<Resource*, stationLayout::ArcButtons::count> stationArcsOf(const Resource* bank);

// Switches its parts, or the system itself when it has none, with a click.
void stationSwitchBank(Resource* system, bool on);
void stationDrawArcLamps(const StationScreen& screen, const stationLayout::ArcLamps& lamps,
                         stationLayout::Spot first, const Resource* bank);

std::string stationNumbered(const stationLayout::Button& button, int number);  // "OnBtn03"

// The buttons for the arcs of one bank. They go with it.
class ArcPanel {
public:
    struct Rules {
        bool (*gainsNothing)(const Resource* arc);  // by an overload, which is skipped then
        std::function<void()> wentOff;              // the player has switched the last arc off
    };

    ArcPanel(StationScreen& screen, const stationLayout::ArcButtons& place, Resource* bank,
             Rules rules);
    ~ArcPanel();
    ArcPanel(const ArcPanel&) = delete;

    void readBack();  // after the arcs were set by something else

private:
    struct Arc {
        int index;
        Ref<Resource> system;
        WeaponChargeState state{};
        int level = 0;
    };

    void stepState(Arc& arc);
    void stepLevel(Arc& arc);
    void show(const Arc& arc);

    StationScreen& screen_;
    stationLayout::ArcButtons place_;
    Rules rules_;
    std::vector<Arc> arcs_;
};
