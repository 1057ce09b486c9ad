#include "tools/art/outfit.h"

#include "base/random.h"
#include "base/text.h"

#include <algorithm>

namespace make {
namespace {

// --- Name plates ---------------------------------------------------------------------------------

// A flat plate that lies on the highest spots below it. `up` is 1 on top and -1 below.
void addPlate(Model& model, const Layout::Plate& plate, float up, const std::string& surface,
              const std::string& image) {
    if (plate.width == 0) return;
    const auto heightAt = [&](float across, float along) {
        const Vector eye{plate.x + across * plate.width / 2, up * 200,
                         std::lerp(plate.back, plate.front, along)};
        const auto spot = seenFrom(model, eye, {0, up, 0});
        return spot ? spot->place.y * up : 0;
    };
    const float back = heightAt(0, 0), front = heightAt(0, 1);
    const float tilt = (heightAt(1, 0.5f) - heightAt(-1, 0.5f)) / 2;
    const auto planeAt = [&](float across, float along) {
        return std::lerp(back, front, along) + across * tilt;
    };
    float lift = 0;
    for (const float across : {-1.0f, 0.0f, 1.0f})
        for (float along = 0; along <= 1; along += 0.125f)
            lift = std::max(lift, heightAt(across, along) - planeAt(across, along));

    const auto corner = [&](float across, float along) {
        return Vector{plate.x + across * plate.width / 2,
                      (planeAt(across, along) + lift + 0.4f) * up,
                      std::lerp(plate.back, plate.front, along)};
    };
    Ring corners{corner(-1, 0), corner(-1, 1), corner(1, 1), corner(1, 0)};
    if (up < 0) std::ranges::reverse(corners);
    const Texture texture{.image = image,
                          .axis = Axis::y,
                          .size = {plate.width * 1.01f, 1, (plate.front - plate.back) * 1.01f},
                          .centre = middleOf(corners)};
    addPolygon(model, corners,
               addSurface(model, {.name = surface, .luminosity = 0.6f, .texture = texture}));
}

// --- Parts that break off ------------------------------------------------------------------------

// Surfaces that vanish with a part, and those that appear in their place.
std::string fixedName(const std::string& part, std::string_view name) {
    return ("000_" + part + "_FIXED!").append(name);
}
std::string brokenName(const std::string& part, std::string_view name) {
    return ("000_" + part + "_BROKEN!").append(name);
}

bool isPlate(const ModelSurface& surface) { return surface.name.starts_with("decal_"); }

Axis axisOf(Vector direction) {
    const float x = std::abs(direction.x), y = std::abs(direction.y), z = std::abs(direction.z);
    return y >= x && y >= z ? Axis::y : x >= z ? Axis::x : Axis::z;
}

// From the cut at this place into the box.
Vector outwardAt(const Box& box, Vector place) {
    Vector outward;
    float nearest = 1e9f;
    for (int axis = 0; axis < 3; axis++) {
        for (const float sign : {1.0f, -1.0f}) {
            const float depth = std::abs(place[axis] - (sign > 0 ? box.low : box.high)[axis]);
            if (depth >= nearest) continue;
            nearest = depth;
            outward = {};
            outward[axis] = sign;
        }
    }
    return outward;
}

void addWreckage(Model& model, const std::string& part, const Ring& corners, bool glows) {
    const Vector area = areaOf(corners);
    if (vectorLength(area) < 0.1) return;
    const Axis axis = axisOf(area);
    const std::string name = textFormat("%s%d", glows ? "embers" : "scorched", int(axis));
    const ModelSurface surface{
        .name = brokenName(part, name),
        .luminosity = glows ? 0.85f : 0,
        .doubleSided = true,
        .texture = Texture{.image = std::string(glows ? embersImage : scorchedImage),
                           .axis = axis,
                           .size = {36, 36, 36}}};
    addPolygon(model, corners, addSurface(model, surface));
}

// Closes the cut with glowing decks, rims it with torn plates, and returns its middle.
Vector addStump(Model& model, const std::string& part, const Box& box,
                const std::vector<Edge>& edges, DecorRandom& random) {
    Vector middle;
    float length = 0;
    for (const Edge& edge : edges) {
        const auto weight = float(vectorDistance(edge.from, edge.to));
        middle += (edge.from + edge.to) * (weight / 2);
        length += weight;
    }
    middle *= 1 / length;
    for (const Edge& edge : edges) {
        addWreckage(model, part, {edge.from, edge.to, middle}, true);
        const int teeth = std::clamp(int(vectorDistance(edge.from, edge.to) / 7), 1, 4);
        const Vector step = (edge.to - edge.from) * (1 / static_cast<float>(teeth));
        const Vector outward = outwardAt(box, (edge.from + edge.to) * 0.5f);
        for (int i = 0; i < teeth; i++) {
            const Vector from = edge.from + step * static_cast<float>(i);
            const float reach = std::min(float(vectorLength(step)) * 2, 1.5f + random.below(7));
            addWreckage(model, part,
                        {from, from + step, from + step * random.below(1) + outward * reach},
                        false);
        }
    }
    return middle;
}

void addEmitters(Model& model, const std::string& part, Vector place, Vector outward) {
    // Spread, cone, then how many plates, lumps and pieces of ship fly, and the largest size.
    addMark(model, brokenName(part, "DebrisStart_24_70_2L_2S_1M"), place);
    addMark(model, brokenName(part, "DebrisDir"), place + outward * 5);
    addMark(model, brokenName(part, "ParticleStart"), place + outward, {255, 150, 60});
    addMark(model, brokenName(part, "ParticleDir_Plasma_050_030"), place + outward * 7);
}

void addPart(Model& model, const std::string& part, const Box& box, DecorRandom& random) {
    std::vector<size_t> inside = cutOut(model, box, [](const ModelSurface& surface) {
        return isPlate(surface) || surface.name.starts_with("000_");
    });
    for (const size_t polygon : inside) {
        ModelSurface surface = model.surfaces[model.polygons[polygon].surface];
        surface.name = fixedName(part, surface.name);
        model.polygons[polygon].surface = addSurface(model, surface);
    }
    auto cuts = cutEdges(model, inside, box);
    std::ranges::stable_sort(cuts, {}, &std::vector<Edge>::size);
    Vector largest;
    for (const auto& edges : cuts) largest = addStump(model, part, box, edges, random);
    if (!cuts.empty()) addEmitters(model, part, largest, outwardAt(box, cuts.back()[0].from));
}

// --- Guns and bays -------------------------------------------------------------------------------

struct Gun {
    std::string slot, bank;
    Vector place, direction;
};

std::vector<Gun> gunsOf(const Layout& layout, const Definition& ship) {
    const struct {
        std::string_view prefix;
        Vector place, direction;
    } arcs[] = {{"Fwd", layout.bow, {0, 0, 1}},
                {"Aft", layout.stern, {0, 0, -1}},
                {"Port", layout.port, {-1, 0, 0}},
                {"Stbd", layout.starboard, {1, 0, 0}}};
    std::vector<Gun> guns;
    for (const auto& [slot, group] : ship.groups) {
        const Vector offset{0, slot == "Primary" ? 1.0f : -3.0f, 0};
        for (const std::string& bank : ship.childrenOf(group))
            for (const auto& arc : arcs)
                if (bank.starts_with(arc.prefix))
                    guns.push_back({slot, bank, arc.place + offset, arc.direction});
    }
    return guns;
}

Vector nearestPointOf(const Ring& corners, Vector place) {
    const Vector normal = vectorNormalized(areaOf(corners));
    const Vector below = place - normal * float(vectorDot(place - corners[0], normal));
    bool isInside = true;
    Vector onEdge = corners[0];
    for (size_t i = 0; i < corners.size(); i++) {
        const Vector from = corners[i], side = corners[(i + 1) % corners.size()] - from;
        isInside = isInside && vectorDot(vectorCross(side, below - from), normal) >= 0;
        const double part = vectorDot(place - from, side) / vectorLengthSquared(side);
        const Vector point = from + side * float(std::clamp(part, 0.0, 1.0));
        if (vectorDistance(place, point) < vectorDistance(place, onEdge)) onEdge = point;
    }
    return isInside ? below : onEdge;
}

// Just off the hull, with nothing of it ahead, and not on a part that breaks off: or beams begin in
// empty space.
Vector ontoHull(const Model& model, Vector place, Vector direction) {
    Vector nearest = place;
    float least = 1e9f;
    for (const ModelPolygon& polygon : model.polygons) {
        const ModelSurface& surface = model.surfaces[polygon.surface];
        if (isPlate(surface) || surface.name.starts_with("000_") || polygon.points.size() < 3)
            continue;
        const Vector point = nearestPointOf(cornersOf(model, polygon), place);
        const auto distance = float(vectorDistance(place, point));
        const Vector muzzle = point + vectorNormalized(place - point) * 0.5f;
        if (distance >= least || seenFrom(model, muzzle, -direction)) continue;
        least = distance;
        nearest = muzzle;
    }
    return nearest;
}

void addMarks(Model& model, const Layout& layout, const Definition& ship) {
    const Box bounds = boundsOf(model);
    for (const Gun& gun : gunsOf(layout, ship)) {
        const Vector muzzle = ontoHull(model, gun.place, gun.direction);
        for (const std::string& mount : ship.childrenOf(gun.bank)) {
            addMark(model, gun.slot + "Start " + mount, muzzle);
            addMark(model, gun.slot + "Dir " + mount, muzzle + gun.direction * 4);
        }
    }
    // From here the forward guns lie just below the edge of the view.
    addMark(model, "camera", layout.bow + Vector{0, 16, -8});
    if (ship.find("Tractor Beam"))
        addMark(model, "TractorStart", ontoHull(model, layout.bow + Vector{0, -4, -4}, {0, 0, 1}));
    if (ship.text.find("\nFighters:") == std::string::npos) return;
    for (const int bay : {1, 2}) {
        const Vector door{bay == 1 ? -40.0f : 40.0f, bounds.low.y - 24, 10};
        addMark(model, textFormat("FighterStart %d", bay), door);
        addMark(model, textFormat("FighterDir %d", bay), door + Vector{door.x / 10, -4, 10});
    }
}

// --- Damage areas --------------------------------------------------------------------------------

// Where systems lie, from -1 to 1 across the hull's bounds. Banks lie at their guns.
constexpr std::pair<std::string_view, Vector> systemPlaces[] = {
    {"Impulse", {0, 0, -1}},
    {"Impulse", {0.4f, 0, -1}},
    {"Impulse", {-0.4f, 0, -1}},
    {"Warp", {0.8f, 0, -0.55f}},
    {"Warp", {-0.8f, 0, -0.55f}},
    {"Bridge", {0, 1, -0.4f}},
    {"Sensors", {0, 0, 1}},
    {"Scanners", {0, 0.2f, 0.3f}},
    {"Communications", {0.2f, 0.5f, 0}},
    {"Life Support", {0, -0.6f, -0.1f}},
    {"Shields", {0.35f, -0.3f, -0.4f}},
    {"Shields", {-0.35f, -0.3f, -0.4f}},
    {"Auxiliary", {0, -0.8f, -0.65f}},
    {"Tractor Beam", {0, -0.9f, 0.35f}},
    {"Transporter", {-0.4f, 0, -0.1f}},
    {"Medical", {0.4f, 0, -0.1f}},
    {"Security", {-0.25f, 0.3f, -0.3f}},
    {"Probe", {0.25f, -0.5f, 0.3f}},
    {"Cloak", {0.25f, 0.3f, -0.7f}},
    {"Phasers", {-0.2f, 0.2f, 0.15f}},
    {"Photons", {-0.25f, -0.6f, 0.15f}},
};

struct Site {
    std::string name;
    Vector place;
    float reach = 1;  // beside the others, how far its area extends
};

const std::string& nearestOf(const std::vector<Site>& sites, Vector place) {
    return std::ranges::min_element(
               sites, {},
               [&](const Site& site) { return vectorDistance(site.place, place) / site.reach; })
        ->name;
}

// Guns and sensors are small, but who aims at them should hit them.
constexpr float aimedReach = 2;

// Each site moves to the nearest polygon that is seen from the start and has none yet, so that
// every system can be hit.
std::vector<Site> systemSites(const Model& model, const Layout& layout, const Definition& ship) {
    std::vector<Site> sites;
    for (const Gun& gun : gunsOf(layout, ship))
        if (gun.slot != "Heavy2") sites.push_back({gun.bank, gun.place, aimedReach});
    const auto [low, high] = boundsOf(model);
    for (const auto& [name, part] : systemPlaces) {
        if (!ship.find(name)) continue;
        Site& site = sites.emplace_back(Site{std::string(name), {}});
        if (name == "Sensors" || name == "Scanners") site.reach = aimedReach;
        for (int axis = 0; axis < 3; axis++)
            site.place[axis] = std::lerp(low[axis], high[axis], (part[axis] + 1) / 2);
    }

    std::vector<Vector> free;
    for (const ModelPolygon& polygon : model.polygons)
        if (polygon.points.size() > 2 && !model.surfaces[polygon.surface].name.starts_with("000_"))
            free.push_back(middleOf(cornersOf(model, polygon)));
    for (Site& site : sites) {
        site.place =
            std::ranges::min(free, {}, [&](Vector p) { return vectorDistance(p, site.place); });
        std::erase_if(free, [&](Vector p) { return vectorDistance(p, site.place) < 6; });
    }
    return sites;
}

std::vector<Site> partSites(const Model& model, const Definition& ship) {
    std::vector<Site> sites;
    for (const std::string& part : ship.childrenOf("Hull")) {
        Ring middles;
        for (const ModelPolygon& polygon : model.polygons)
            if (model.surfaces[polygon.surface].name.starts_with(fixedName(part, "")))
                middles.push_back(middleOf(cornersOf(model, polygon)));
        if (!middles.empty()) sites.push_back({part, middleOf(middles)});
    }
    return sites;
}

}  // namespace

std::string plateImage(std::string_view classFile, std::string_view side) {
    return std::string(classFile).append(side) + ".bmp";
}

Model outfit(Model model, const Layout& layout, const Definition& ship) {
    const std::string file = ship.value("file");
    addPlate(model, layout.top, 1, "decal_top", plateImage(file, "top"));
    addPlate(model, layout.bottom, -1, "decal_bottom", plateImage(file, "bot"));
    DecorRandom random(7);
    const std::vector<std::string> parts = ship.childrenOf("Hull");
    for (size_t i = 0; i < std::min(parts.size(), layout.parts.size()); i++)
        addPart(model, parts[i], layout.parts[i], random);
    addMarks(model, layout, ship);
    tidy(model);
    return model;
}

void liftShadows(Model& model, Ink plates) {
    constexpr float leastBrightness = 0.22f, leastLift = 0.36f;
    const float lift = std::max(leastBrightness * 3 / (plates.r + plates.g + plates.b), leastLift);
    for (ModelSurface& surface : model.surfaces)
        if (surface.texture && surface.luminosity == 0) surface.luminosity = lift;
}

Model distantModel(Model model, float cell) {
    std::erase_if(model.polygons, [&](const ModelPolygon& polygon) {
        const ModelSurface& surface = model.surfaces[polygon.surface];
        const Ring corners = cornersOf(model, polygon);
        // Rows of windows that lie on the hull go; walls of them stay.
        const bool lightRow = surface.name.find("windows") != std::string::npos &&
                              vectorLength(areaOf(corners)) < 130;
        return lightRow || isPlate(surface) || surface.name.find("scorched") != std::string::npos;
    });
    return coarsened(model, cell);
}

std::string damageAreas(const Model& model, const Layout& layout, const Definition& ship) {
    const std::vector<Site> systems = systemSites(model, layout, ship);
    const std::vector<Site> parts = partSites(model, ship);
    std::vector<std::string> areas;
    std::string polygons;
    for (const ModelPolygon& polygon : model.polygons) {
        const Vector middle = middleOf(cornersOf(model, polygon));
        std::string names = "Hull";
        if (!parts.empty()) names += ", " + nearestOf(parts, middle);
        if (!systems.empty()) names += ", " + nearestOf(systems, middle);
        const auto known = std::ranges::find(areas, names);
        polygons += textFormat("%td\n", known - areas.begin() + 1);
        if (known == areas.end()) areas.push_back(names);
    }
    std::string text = textFormat("%zu\n", areas.size());
    for (const std::string& names : areas) text += "Resources: " + names + "\nSystems: \n";
    return text + textFormat("1\n0 %zu\n", model.polygons.size()) + polygons;
}

}  // namespace make
