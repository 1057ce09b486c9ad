// The galaxy map in Orrowen. 1 to 5 choose the level, the arrows turn it, + and - zoom, N and P go
// from star to star, a click picks, Esc ends. With --run or --shot it plays itself.

#include "game/station/space/map.h"

#include "base/text.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"
#include "tools/stage/look.h"
#include "Wbx/font.h"
#include "Wbx/input.h"

namespace {

constexpr const char* script = R"(
    include "shared/screen.script"
    openSpace()
    var player = place("Varkesh Cruiser", "Fair Interest", 0, 0, 0, "Orrowen")
    place("Allumbrine Cruiser", "Clear Title", -52000, -20000, 30000, "Orrowen")
    place("Crysand Freighter", "Long Haul", 60000, 25000, -35000, "Orrowen")
    handOver(player)
)";

constexpr const char* cues = R"(
    1 key 2
    1.2 key N
    1.4 key =
    2 key 3
    2.3 click 320 250
    3 key 4
    4 key 5
    4.3 click 320 250
    5 key Esc
)";

struct Page {
    const char* title;
    uint32_t flags;
};
constexpr Page pages[] = {{"Galaxy", 0x7001},
                          {"Sector", 0x7002},
                          {"System", 0x87004},
                          {"Tactical, far", 0x7FE8},
                          {"Tactical, near", 0x7FF0}};

constexpr int keyUp = 0x148, keyLeft = 0x14B, keyRight = 0x14D, keyDown = 0x150;

std::string picked() {
    const MapTarget& target = mapGetTarget();
    if (target.ship) return target.ship->name;
    if (const SystemBody* const body = mapGetSelectedBodyRecord()) return body->name;
    if (target.kind != MapKind::location) return "";
    const Location::Triple& system = mapGetTargetLocation().location.system;
    return textFormat("%d %d %d", system[0], system[1], system[2]);
}

void drawHeading(const Page& page) {
    nwinFillRect(16, 8, 608, 20, 0, 0, 0);
    nwinDrawString(page.title, 200, 24, 12, nwinColorIndex(1, 0.7f, 0.3f) | textNoBackground);
    nwinDrawString(picked(), 300, 240, 12, nwinColorIndex(1, 1, 1) | textNoBackground);
    nwinRefreshRect(16, 8, 623, 27);
}

void steer(int key) {
    constexpr int step = 12;
    const int dx = (key == keyRight) - (key == keyLeft), dy = (key == keyDown) - (key == keyUp);
    mapRotateByDrag(step * dx, step * dy);
    if (key == '+' || key == '=') mapZoomBy(0.1f);
    if (key == '-') mapZoomBy(-0.1f);
    if (key == 'n') mapSelectNextSystem();
    if (key == 'p') mapSelectPrevSystem();
}

const Page* open(const Page& page) {
    mapCreate(shipGetPlayer(), 104, 32, 432, 432);
    mapSetCameraDistance(3.3f);
    mapRotateByDrag(120, 0);
    mapRotateByDrag(0, 90);
    mapLoadBodyIcons();
    return &page;
}

void showMap() {
    const Page* page = open(pages[0]);
    for (int key; (key = stageFrame()) != keyEscape;) {
        if (key >= '1' && key < '1' + std::ssize(pages)) page = open(pages[key - '1']);
        steer(key);
        mapUpdate(shipGetPlayer(), MapFlags::fromWord(page->flags));
        drawHeading(*page);
    }
    mapClose();
}

}  // namespace

int main(int count, char** arguments) {
    return lookAtScreen("map", {script, cues}, showMap, {arguments + 1, arguments + count});
}
