#include "game/bridge/hudpass.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "game/bridge/radar.h"
#include "game/bridge/screens.h"
#include "game/core/netstate.h"
#include "game/hud/anchor.h"
#include "game/hud/hudoptions.h"
#include "game/hud/images.h"
#include "game/hud/multidisplay.h"
#include "game/hud/noise.h"
#include "game/hud/panels.h"
#include "game/hud/reticle.h"
#include "game/hud/sensing.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/draw.h"
#include "game/hud/verbal/engine.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/draw.h"
#include "game/world/viewcamera.h"

#include <optional>
#include <utility>

namespace {

MissionState<std::optional<std::pair<int, int>>> displayPlace;  // on the last bridge

bool hasBridge(const Ship* player) { return player && !shipIsExternalCamera(player); }

// With the two discs up, the target's view moves from the left corner to the middle.
template <bool centred>
void drawTargetFrame(Ship& player, InterfaceControl& control) {
    if (!player.target || player.flags2.has(ShipState2::gunnery) ||
        shipShowsRadar(player, RadarMode::boreSight) != centred)
        return;
    hudDrawPicture(centred ? hudCentredTargetFrame : hudTargetFrame,
                   centred ? hudCentred(control.x) : control.x, control.y);
    if (hudSensorsDown(&player))
        hudDrawStaticImage(centred ? HudStatic::centredTargetView : HudStatic::targetView,
                           control.x, control.y);
}

void drawReticle(Ship& player, InterfaceControl& control) {
    hudDrawReticleOverlay(&player, hudCentred(control.x), hudMiddle(control.y));
    const Resource* const system = shipGetSubtargetResource(&player);
    if (const Ship* const target = shipTargetShip(&player); target && system)
        shipDrawSystemMarkers(system, target);
}

struct Drawer {
    ControlKind kind;
    void (*draw)(Ship& player, InterfaceControl& control);
};
using Control = InterfaceControl;
using enum ControlKind;
constexpr Drawer drawers[] = {
    {radar, radarDraw},
    {leftRadar, radarDrawRear},
    {gunneryRadar, radarDrawGunnery},
    {pictureInPicture, drawTargetFrame<true>},
    {pictureInPictureL, drawTargetFrame<false>},
    {reticleInterface, drawReticle},
    {verbalOrders,
     [](Ship&, Control& c) {
         verbalDrawMenu(c.x, hudBottom(c.y), c.width * displayWidth() / 640, c.height);
     }},
    {verbalOrdersMenu, [](Ship&, Control& c) { verbalDrawMenuAt(c.x, hudBottom(c.y), c.height); }},
    {playerDamageIcon,
     [](Ship& ship, Control& c) { hudDrawMaster(&ship, c.x, hudBottom(c.y), c.width, false); }},
    {targetDamageIcon,
     [](Ship& ship, Control& c) {
         hudDrawMaster(&ship, hudRight(c.x), hudBottom(c.y), c.width, true);
     }},
    {hudBorder,
     [](Ship&, Control& c) { blitRleToBackBuffer(hudGetImage(hudBorderImage), c.x, c.y); }},
    {multiDisplay,
     [](Ship& ship, Control& c) {
         *displayPlace = {c.x, c.y};
         hudDrawClockAndDisplay(&ship, c.x, hudMiddle(c.y));
     }},
    {hudDialog,
     [](Ship&, Control& c) { hudDrawSpokenMessages(hudCentred(c.x), hudBottom(c.y), c.width); }},
};

}  // namespace

bool shipHudIsDisplayOnly() {
    return netGameActive() && !hasBridge(shipGetPlayer()) && *displayPlace &&
           hudShows(ControlKind::multiDisplay);
}

void shipDrawHud() {
    Ship* const player = shipGetPlayer();
    if (shipHudIsDisplayOnly()) {
        const auto [x, y] = **displayPlace;
        hudDrawClockAndDisplay(nullptr, x, hudMiddle(y));
    }
    if (!hasBridge(player)) return;
    Screen* const screen = shipGetScreen(player);
    if (!screen || !cameraIsAttachedTo(player->object)) return;
    verbalMenuTimeout();
    const BufferAccess oneLockForAll(lockColour);
    for (InterfaceControl& control : screen->controls) {
        control.dirty = false;
        for (const Drawer& drawer : drawers)
            if (control.kind == drawer.kind && hudShows(drawer.kind)) drawer.draw(*player, control);
    }
}
