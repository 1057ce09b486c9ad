// Ship classes of a test's own: a definition, and a model made of marks and plates.
#pragma once

#include "base/log.h"
#include "game/core/paths.h"
#include "game/script/interpret.h"
#include "game/shell/hooks.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/lookup.h"
#include "tests/support/script.h"
#include "tools/formats/lightwave.h"

#include <gmock/gmock.h>

// One triangle to a surface; its first corner is the mark's point.
struct Plate {
    std::string surface;
    Vector point = {};
};

inline make::Model modelOf(const std::vector<Plate>& plates) {
    make::Model model;
    for (const Plate& plate : plates) {
        const auto first = static_cast<uint16_t>(model.points.size());
        for (const Vector& corner : {Vector{}, Vector{0, 1, 0}, Vector{1, 0, 0}})
            model.points.push_back(plate.point + corner);
        model.polygons.push_back({{first, uint16_t(first + 1), uint16_t(first + 2)},
                                  static_cast<uint16_t>(model.surfaces.size())});
        model.surfaces.push_back({plate.surface});
    }
    return model;
}

// A "Resource" line.
inline std::string node(const std::string& name, const std::string& state = "off") {
    return "Resource: " + name + ": default: default: default: default: 1000: 0: " + state + "\n";
}

class Yard : public ScriptFilesTest {
protected:
    Yard() {
        installSceneServices();
        interpretSetPathHook(mainResolvePathText);
        objectSetLoadScale(1);
        logSetListener([this](Complaint kind, std::string_view text) {
            if (kind == Complaint::dataFault) faults.emplace_back(text);
        });
        readShipDefaultText(
            "BeginResourceParameters:\nNothing: NODEONLY\nOutputParams: 0:0:0:0:1:1:1:1\n"
            "ChargeRateParams: 0:0:0:0:1:1:1:1\nMaxChargeParams: 0:0:0:0:1:1:1:1\n"
            "EndResourceParameters:\n#\n",
            "defaults");
        shipsInit();
    }
    ~Yard() override {
        shipsFreeAll();
        logSetListener({});
    }

    void putModel(const std::string& name, const std::vector<Plate>& plates,
                  const std::string& level = "") {
        const std::string path = "ships/" + name + "/" + level;
        folder.put(path + "obj/hull.lwo", make::packModel(modelOf(plates)));
        folder.put(path + name + "_def.lws",
                   make::packScene({.lastFrame = 9, .objects = {{.file = "hull.lwo"}}}));
    }
    // The definition gets its animation "default" as a last line.
    void putClass(const std::string& name, const std::string& definition,
                  const std::vector<Plate>& plates = {{"hull", {0, 0, 100}}}) {
        folder.put("ships/" + name + "/" + name + ".shp",
                   definition + "Animation: default: " + name + "_def.lws\n");
        putModel(name, plates);
        shipsScanClassFiles();
    }
    static Ship* load(std::string_view name = "bird") {
        return loadShipSystems(name, false, 0, 0, 0);
    }
    Ship* build(const std::string& definition,
                const std::vector<Plate>& plates = {{"hull", {0, 0, 100}}}) {
        putClass("bird", definition, plates);
        return load();
    }

    std::vector<std::string> faults;
};
