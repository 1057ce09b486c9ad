#include "game/ship/load/damageareas.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/ship.h"
#include "game/ship/systems/autopaint.h"

namespace {

class AreaReader {
public:
    AreaReader(Ship* ship, std::string_view text, std::string_view file)
        : ship_(ship), lines_(text), file_(file) {}

    void read() {
        ship_->damageAreas.clear();
        for (int areas = textLeadingInt(next()); areas > 0 && !ended_; --areas) readArea();
        for (int objects = textLeadingInt(next()); objects > 0 && !ended_; --objects) readObject();
        if (ended_) fault("the file ends too early");
    }

private:
    std::string_view next() {
        const auto line = lines_.next();
        ended_ = !line;
        number_ += !ended_;
        return line.value_or("");
    }

    void fault(std::string_view what) const { logDataFault(file_, number_, {}, what); }

    void readArea() {
        const std::string_view text = next();
        const auto line = definitionSplitLine(text, file_, number_);
        if (ended_) return;
        DamageArea& area = ship_->damageAreas.emplace_back();
        if (!line) fault("an area needs a colon before its systems");
        if (line && !textTrim(line->value).empty()) {
            for (std::string_view name : textSplit(line->value, ',')) {
                name = textTrimStart(name, " \t");
                if (name.empty()) continue;
                Resource* const system = line->system(ship_, name);
                if (system) system->flags.set(ResourceFlag::damagePainted);
                area.resources.push_back(system);
            }
        }
        next();  // "Systems: ", which says nothing
    }

    void readObject() {
        const auto numbers = textTokens(next(), " \t");
        if (ended_) return;
        const auto index = static_cast<size_t>(textLeadingInt(definitionField(numbers, 0)));
        const int polygons = textLeadingInt(definitionField(numbers, 1));
        const auto& objects = ship_->scenes[0].scene->objects;
        Object3D* const object = index < objects.size() ? objects[index] : nullptr;
        if (!object || polygons > object->polygons.size()) fault("this doesn't fit the model");

        for (int polygon = 0; polygon < polygons && !ended_; ++polygon) {
            const int area = textLeadingInt(next());
            if (object && polygon < object->polygons.size()) paint(object, polygon, area);
        }
    }

    void paint(Object3D* object, int polygon, int area) const {
        if (object->polygons[polygon].has(PolygonFlag::excluded)) return;
        if (area < 0 || area > std::ssize(ship_->damageAreas))
            return fault("there is no such area");
        objectSetPolygonArea(object, polygon, area);
        if (area == 0) return;
        for (Resource* const system : ship_->damageAreas[static_cast<size_t>(area - 1)].resources)
            if (system) resourceAddPaintPolygon(system, object, polygon);
    }

    Ship* ship_;
    LineReader lines_;
    std::string_view file_;
    int number_ = 0;
    bool ended_ = false;
};

std::string areasText(const Ship& ship, std::span<const DamageArea> areas) {
    std::string text = textFormat("%zu\n", areas.size());
    for (const DamageArea& area : areas) {
        text += "Resources: ";
        for (size_t i = 0; i < area.resources.size(); ++i)
            if (const Resource* const system = area.resources[i])
                text += system->name + (i + 1 < area.resources.size() ? ", " : "");
        text += "\nSystems: \n";
    }
    const auto objects = ship.scene ? ship.scenes[0].scene->objects : std::vector<Object3D*>();
    text += textFormat("%zu\n", objects.size());
    for (size_t i = 0; i < objects.size(); ++i) {
        text += textFormat("%zu %d\n", i, objects[i]->polygons.size());
        for (int polygon = 0; polygon < objects[i]->polygons.size(); ++polygon)
            text += std::to_string(objectGetPolygonArea(objects[i], polygon)) + "\n";
    }
    return text;
}

// Explosions pick from this list by chance, so its order has to be the same on every machine.
void collectNodes(const ResourceList& nodes, std::vector<Resource*>& found) {
    for (size_t i = nodes.size(); i-- > 0;) {
        const auto& node = nodes[i];
        if (node->has(ResourceFlag::damageArea)) found.push_back(node.get());
        collectNodes(node->children, found);
    }
}

}  // namespace

void setupDamageAreas(Ship* ship) {
    if (!ship->scene) return;
    const std::string path = shipFolderPath(ship->folderName, ship->fileName + ".dmg");
    if (const auto text = definitionReadFile(path)) return shipReadDamageAreas(ship, *text, path);
    debugPrint("setupDamageAreas: Couldn't open %s for read\n", path.c_str());
    logMissing("damage areas", path);
}

void shipReadDamageAreas(Ship* ship, std::string_view text, std::string_view fileName) {
    AreaReader(ship, text, fileName).read();
}

bool shipSaveDamageAreas(const Ship* ship, std::span<const DamageArea> areas) {
    constexpr int shownMs = 5000;
    const GamePath path =
        mainResolvePath(shipFolderPath(ship->folderName, ship->folderName + ".dmg"));
    const bool saved = fileWriteWhole(path, bytesOf(areasText(*ship, areas)));
    bridge().dialogSayTimed(
        "Editor",
        saved ? "Ship " + ship->name + " damage file saved" : "Couldn't open file " + path.text(),
        shownMs);
    return saved;
}

void shipCollectDamageAreaNodes(Ship* ship) {
    ship->damageAreaNodes.clear();
    collectNodes(ship->resources, ship->damageAreaNodes);
}
