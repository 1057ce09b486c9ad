#include "game/station/energy/weaponbanks.h"

#include "game/ship/record.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/power.h"
#include "game/station/layout/weapons.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::weapons;

constexpr const char* cloakButton = "CloakOnBtn";
constexpr const char* arcLabels[] = {"FORE", "AFT", "PORT", "STARBOARD", "DORSAL", "VENTRAL"};

std::string onOffName(int row) { return stationNumbered(layout::bankOnOff(row), row); }
std::string expandName(int row) { return stationNumbered(layout::expand(row), row); }

bool hasLevelOutput(const Resource* arc) {
    return resourceGetOutputLow(arc) == resourceGetOutputHigh(arc);
}

}  // namespace

WeaponBanks::WeaponBanks(StationScreen& screen) : screen_(screen) {
    if (Resource* const cloak = screen.ship()->cloak) addCloak(cloak);
    for (Resource* const system : stationBanksOf(*screen.ship())) rows_.emplace_back(system);
    for (int row = 0; row < std::ssize(rows_); ++row) addRow(row);
    close();
}

void WeaponBanks::addCloak(Resource* cloak) {
    screen_.print(layout::bankName(layout::cloakRow), cloak->name, {});
    screen_.addButton(cloakButton, layout::bankOnOff(layout::cloakRow),
                      [own = Ref(cloak)](bool on) { stationSwitchCloak(own.get(), on); });
}

void WeaponBanks::addRow(int row) {
    screen_.print(layout::bankName(row), bank(row)->name, {});
    screen_.addButton(onOffName(row), layout::bankOnOff(row), [this, row](bool on) {
        stationSwitchBank(bank(row), on);
        if (panel_) panel_->readBack();
    });
    screen_.addButton(expandName(row), layout::expand(row),
                      [this, row](bool down) { down ? open(row) : close(); });
}

void WeaponBanks::open(int row) {
    panel_.reset();
    for (int other = 0; other < std::ssize(rows_); ++other)
        screen_.setDown(expandName(other), other == row);
    constexpr auto area = layout::arcArea;
    screen_.clear(layout::arcLetters);
    nwinFillRect(area.x, area.y, area.width, area.height, 0.6f, 0, 0);
    screen_.clear(area.inset(1));
    for (int arc = 0; const Resource* const system : stationArcsOf(bank(row))) {
        if (system)
            screen_.print(layout::arcLabel(arc), langTranslate(arcLabels[arc]),
                          {.justify = justifyRight});
        ++arc;
    }
    const auto raise = [this, row] { screen_.setDown(onOffName(row), false); };
    panel_.emplace(screen_, layout::arcButtons, bank(row), ArcPanel::Rules{hasLevelOutput, raise});
    screen_.refresh(layout::arcLetters);
    screen_.refresh(area);
}

void WeaponBanks::close() {
    panel_.reset();
    for (int arc = 0; const char letter : std::string_view("FAPSDV"))
        screen_.printField(layout::arcLetter(arc++), {&letter, 1}, {.justify = justifyCenter});
    screen_.refresh(layout::arcLetters);
}

void WeaponBanks::update() {
    if (const Resource* const cloak = screen_.ship()->cloak)
        screen_.setDown(cloakButton, stationSystemIsOn(cloak));
    for (int row = 0; row < std::ssize(rows_); ++row)
        if (resourceHasActiveChild(bank(row))) screen_.setDown(onOffName(row), true);
    if (panel_) return;
    screen_.clear(layout::arcArea);
    for (int row = 0; row < std::ssize(rows_); ++row)
        stationDrawArcLamps(screen_, layout::lamps, layout::firstLamp(row), bank(row));
    screen_.refresh(layout::arcArea);
}
