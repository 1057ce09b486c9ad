// The lower left of the weapons station: the cloak, and a row for each bank.
//
// Beside the rows are lamps for all arcs, or the buttons for the arcs of one bank.
#pragma once

#include "game/ship/systems/resource.h"
#include "game/station/energy/banks.h"

class WeaponBanks {
public:
    explicit WeaponBanks(StationScreen& screen);
    WeaponBanks(const WeaponBanks&) = delete;

    void update();  // once a pass

private:
    Resource* bank(int row) const { return rows_[size_t(row)].get(); }

    void addCloak(Resource* cloak);
    void addRow(int row);
    void open(int row);
    void close();

    StationScreen& screen_;
    std::vector<Ref<Resource>> rows_;
    std::optional<ArcPanel> panel_;
};
