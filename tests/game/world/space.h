// A galaxy of a test's own: star systems from text, with a ship class "globe" for their bodies.
#pragma once

#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/frametime.h"
#include "game/world/galaxy.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objects.h"
#include "tests/game/ship/load/yard.h"
#include "tests/support/testship.h"

inline constexpr Location home{{}, {1, 1, 1}, {4, 5, 6}}, away{{}, {1, 1, 1}, {9, 5, 6}};

inline std::string systemAt(const std::string& name, const Location& at) {
    return textFormat("SystemName: %s\nSystemSect: %d:%d:%d\nSystemSys: %d:%d:%d\n", name.c_str(),
                      at.sector[0], at.sector[1], at.sector[2], at.system[0], at.system[1],
                      at.system[2]);
}

inline std::string globe(const std::string& name, const std::string& type) {
    return "BodyName: " + name + "\nBodyType: " + type + "\nBodyFilename: globe\n";
}

class Space : public Yard {
protected:
    Space() {
        putClass("globe", "Name: Globe\n");
        putLump("lump.lwo", 1);
        objmgrInit();
    }
    ~Space() override {
        objmgrClear();
        galaxyFree();
    }

    // A model that reaches this far from its middle.
    void putLump(const std::string& path, float radius) {
        make::Model model = modelOf({{"rock"}});
        model.points = {{0, 0, radius}, {0, radius, 0}, {radius, 0, 0}};
        folder.put(path, make::packModel(model));
    }
    void install(const std::string& homeKeys, const std::string& awayKeys = "") {
        folder.put("systems/home.zrs", systemAt("Home", home) + homeKeys);
        folder.put("systems/away.zrs", systemAt("Away", away) + awayKeys);
        galaxyInstall();
        spaceResetLocation();
    }
    // The player's ship, in the system "Home", which is then the current one.
    Ship* arrive(const Vector& position) {
        Ship* const ship = addCruiser("Ember", position);
        ship->location = home;
        shipStorePlayer(ship);
        spaceLoadSystem(home);
        return ship;
    }
    static void setFrameTime(uint32_t ms) {
        mainRestoreFrame({.step = ms, .stepSeconds = static_cast<float>(ms) / 1000});
    }
    static const SystemBody& body(int index, const Location& at = home) {
        return *systemRecordAt(at)->body(index);
    }
};
