#include "game/screen/regions.h"

#include "game/core/debug.h"
#include "game/screen/namedwindows.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The quadrant of a vertex as seen from a point.
int quadrant(const RegionPoint& vertex, int x, int y) {
    if (vertex.y > y) return vertex.x > x ? 0 : 1;
    return vertex.x <= x ? 2 : 3;
}

// The region being built, or null.
std::unique_ptr<Region>* openRegion(NamedWindow& window) {
    const auto index = static_cast<size_t>(window.openRegion);
    return index < window.regions.size() ? &window.regions[index] : nullptr;
}

}  // namespace

std::unique_ptr<Region> regionCreate(int room) {
    auto region = std::make_unique<Region>();
    // The number may come from a script; more vertices find room too.
    if (room > 0) region->vertices.reserve(static_cast<size_t>(std::min(room + 1, 1024)));
    return region;
}

void regionAddPoint(Region* region, int x, int y) {
    if (!region) {
        debugPrint("regionAddPoint(): null region ptr\n");
        return;
    }
    region->vertices.push_back({x, y});
}

void regionComputeBounds(Region& region) {
    region.minX = region.minY = 2147483647;
    region.maxX = region.maxY = -2147483647;
    int64_t sumX = 0, sumY = 0;
    for (const RegionPoint& point : region.vertices) {
        region.minX = std::min(region.minX, point.x);
        region.maxX = std::max(region.maxX, point.x);
        region.minY = std::min(region.minY, point.y);
        region.maxY = std::max(region.maxY, point.y);
        sumX += point.x;
        sumY += point.y;
    }
    const auto count = static_cast<int64_t>(region.vertices.size());
    if (count == 0) return;
    region.centerX = static_cast<int>(sumX / count);
    region.centerY = static_cast<int>(sumY / count);
}

int regionContainsPoint(const Region* region, int x, int y) {
    if (!region || x < region->minX || x > region->maxX || y < region->minY || y > region->maxY)
        return 0;
    // How often the border goes round the point, in quarters.
    int turns = 0;
    const auto& vertices = region->vertices;
    for (size_t i = 0; i < vertices.size(); ++i) {
        const RegionPoint& a = vertices[i];
        const RegionPoint& b = vertices[(i + 1) % vertices.size()];
        int step = quadrant(b, x, y) - quadrant(a, x, y);
        if (std::abs(step) == 3) {
            step = -step / 3;
        } else if (std::abs(step) == 2) {
            // To the opposite quadrant: on which side does the edge pass the point?
            const float crossing =
                static_cast<float>(b.x) - (static_cast<float>(b.y) - static_cast<float>(y)) *
                                              (static_cast<float>(a.x) - static_cast<float>(b.x)) /
                                              (static_cast<float>(a.y) - static_cast<float>(b.y));
            if (static_cast<float>(x) < crossing) step = -step;
        }
        turns += step;
    }
    return std::abs(turns) == 4;
}

void regionDelete(std::unique_ptr<Region>& region) {
    if (!region) debugPrint("regionDelete(): null region ptr\n");
    region.reset();
}

void regionAddName(Region* region, std::string_view name) {
    if (!region)
        debugPrint("regionAddName(): null region ptr\n");
    else
        region->name = screenName(name);
}

std::string_view regionGetName(const Region* region) {
    if (region) return region->name;
    debugPrint("regionGetName(): null region ptr\n");
    return "<null>";
}

intptr_t regionGetUserData(const Region* region) {
    if (region) return region->userData;
    debugPrint("regionGetUserData(): null region ptr\n");
    return 0;
}

void regionSetUserData(Region* region, intptr_t value) {
    if (region)
        region->userData = value;
    else
        debugPrint("regionSetUserData(): null region ptr\n");
}

void regionSetFlags(Region& region, int bits) { region.flags |= bits; }
int regionGetFlags(const Region& region) { return region.flags; }

// ---- Regions of the current named window ----

int nwinRegionBegin(int room) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    auto place = std::ranges::find_if(window->regions, [](const auto& region) { return !region; });
    if (place == window->regions.end())
        place = window->regions.insert(window->regions.end(), nullptr);
    if (room != 0) *place = regionCreate(room);
    window->openRegion = static_cast<int>(place - window->regions.begin());
    return 1;
}

int nwinRegionAddPoint(int x, int y, int scale) {
    NamedWindow* window = nwinCurrentWindow();
    std::unique_ptr<Region>* region = window ? openRegion(*window) : nullptr;
    if (!region) return 0;
    if (!*region) *region = regionCreate(1);
    if (scale) {
        x = window->pixelsX(x);
        y = window->pixelsY(y);
    }
    regionAddPoint(region->get(), x, y);
    return 1;
}

int nwinRegionAddRect(int x1, int y1, int x2, int y2, int scale) {
    nwinRegionAddPoint(x1, y1, scale);
    nwinRegionAddPoint(x2, y1, scale);
    nwinRegionAddPoint(x2, y2, scale);
    nwinRegionAddPoint(x1, y2, scale);
    return 0;
}

int nwinRegionSetName(std::string_view name) {
    NamedWindow* window = nwinCurrentWindow();
    std::unique_ptr<Region>* region = window ? openRegion(*window) : nullptr;
    if (!region || !*region) return 0;
    for (auto& other : window->regions) {
        if (!other || &other == region || !isScreenName(other->name, name)) continue;
        regionDelete(other);
        nwinRegionsChanged();
    }
    regionAddName(region->get(), name);
    return 1;
}

int nwinRegionEnd() {
    NamedWindow* window = nwinCurrentWindow();
    std::unique_ptr<Region>* region = window ? openRegion(*window) : nullptr;
    if (!region || !*region || (*region)->vertices.empty()) return -1;
    const RegionPoint first = (*region)->vertices.front();
    regionAddPoint(region->get(), first.x, first.y);
    regionComputeBounds(**region);
    return window->openRegion;
}

int nwinDeleteRegion(std::string_view name) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    const auto found = findTarget(window->regions, name);
    if (found == window->regions.end()) return 0;
    regionDelete(*found);
    nwinRegionsChanged();
    return 1;
}

int nwinDeleteAllRegions() {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    nwinRegionsChanged();
    window->regions.clear();
    window->openRegion = -1;
    return 1;
}

int nwinRegionExists(std::string_view name) { return nwinGetRegion(name) != nullptr; }

intptr_t nwinGetRegionData(std::string_view name) {
    const Region* region = nwinGetRegion(name);
    return region ? region->userData : 0;
}

void nwinSetRegionData(std::string_view name, intptr_t value) {
    if (Region* region = nwinGetRegion(name)) region->userData = value;
}

int nwinSetRegionFlag(std::string_view name, int bits) {
    return withTarget(nwinGetRegion(name), [&](Region& region) { regionSetFlags(region, bits); });
}

int nwinSetRegionCallback(std::string_view name, RegionCallback callback, int value) {
    return withTarget(nwinGetRegion(name), [&](Region& region) {
        region.callback = std::move(callback);
        region.callbackValue = value;
    });
}

int nwinSetRegionRightCallback(std::string_view name, RegionCallback callback, int value) {
    return withTarget(nwinGetRegion(name), [&](Region& region) {
        region.rightCallback = std::move(callback);
        region.rightCallbackValue = value;
    });
}

int nwinSetRegionProc(std::string_view name, ScriptProgram* program, int enter, int exit, int press,
                      int release) {
    return withTarget(nwinGetRegion(name), [&](Region& region) {
        region.setProcs(program, enter, exit, press, release);
    });
}

int nwinSetRegionRightProc(std::string_view name, ScriptProgram* program, int press, int release) {
    return withTarget(nwinGetRegion(name),
                      [&](Region& region) { region.setRightProcs(program, press, release); });
}

Region* nwinGetRegion(std::string_view name) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return nullptr;
    const auto found = findTarget(window->regions, name);
    return found == window->regions.end() ? nullptr : found->get();
}
