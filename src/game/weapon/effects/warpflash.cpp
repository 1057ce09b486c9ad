#include "game/weapon/effects/warpflash.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "engine3d/sprite.h"
#include "game/ai/agent/hooks.h"
#include "game/ai/order/cameraorders.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/picture/icons.h"
#include "game/script/calls.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/handles.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/sound/music.h"
#include "game/sound/voices.h"
#include "game/world/galaxy/locations.h"

#include <numbers>
#include <optional>
#include <vector>

namespace {

constexpr int musicFadeMs = 500;

struct WarpFlash {
    std::unique_ptr<SpriteInstance> sprite;
    Location location;
    int countdown = 1;
};

struct WarpEffects {
    std::unique_ptr<SpriteTemplate> spriteSet;
    ProcRef prewarp, complete, success;  // a ProcRef empties itself when its program dies
    int playerTickFrame = -1;
};
ProgramState<WarpEffects> effects;

struct Flashes {
    std::vector<WarpFlash> all;
};
MissionState<Flashes> flashes;

ScriptArg callWithShip(const ProcRef& handler, const Ship* ship, int* number = nullptr) {
    const ScriptArg handle(static_cast<int>(interpretGetShipHandle(ship)));
    ScriptArg result;
    const int returned =
        interpretCallProcedureResult(handler.program(), handler.procedure(), &result, {&handle, 1});
    if (number) *number = returned;
    return result;
}

}  // namespace

void warpEffectsInit() {
    flashes->all.clear();
    int width = 0, height = 0;
    effects->spriteSet = loadNumberedSprite("warp%02d.col", spriteSolid, width, height, 1);
    // One playing takes a second.
    if (effects->spriteSet)
        spriteSetRate(*effects->spriteSet, spriteGetFrameCount(*effects->spriteSet));
}

void warpEffectsFree() {
    flashes->all.clear();
    *effects = {};
}

void warpFlashCreate(Ship* ship, bool quiet) {
    if (!shipIsValid(ship)) return;
    if (!effects->spriteSet) return logMissing("picture", "warp01.col");
    const WarpFlash& flash = flashes->all.emplace_back(
        WarpFlash{spriteCreateInstance(*effects->spriteSet, ship->object->position),
                  locationMasked(ship->location)});
    spriteSetPerspective(*flash.sprite, false);
    if (ship == shipGetPlayer()) {
        bridge().hudClearVoiceQueue(0, 0);
        if (!quiet) musicFadeOut(musicFadeMs);
    } else if (!warpSequenceActive()) {
        sfxPlayAt(shipSoundTarget(ship, false), SoundId::warpBoom, true);
    }
}

void warpFlashUpdateAll() {
    std::erase_if(flashes->all,
                  [](const WarpFlash& flash) { return spriteAnimate(*flash.sprite); });
}

void warpFlashDrawAll(int advance) {
    for (WarpFlash& flash : flashes->all) {
        if (flash.countdown == 0 && spaceIsCurrentLocation(flash.location))
            spriteDrawScaled(*flash.sprite, 0, 1);
        if (advance && flash.countdown > 0) --flash.countdown;
    }
}

void warpSetPrewarpHandler(ProcRef handler) { effects->prewarp = std::move(handler); }
void warpSetCompleteHandler(ProcRef handler) { effects->complete = std::move(handler); }
void warpSetSuccessHandler(ProcRef handler) { effects->success = std::move(handler); }

bool warpCheckHelmScript(Ship* ship) {
    if (!effects->prewarp) return true;
    const ScriptArg answer = callWithShip(effects->prewarp, ship);
    if (answer.argType == ScriptArg::integer && answer.number != 0) return true;
    sfxCancelVoicesByName("vhelm01", 0, 0);
    return false;
}

int warpCompleteCallback(Ship* ship) {
    ship->flags.clear(ShipState::warpLeaving);
    debugPrint("in warp complete callback");
    int result = 0;
    if (effects->complete) callWithShip(effects->complete, ship, &result);
    return result;
}

void warpPlayerCinematic(Ship* ship) {
    Ship* camera = shipGetCameraShip();
    if (!ship || ship != shipGetPlayer() || !camera) return;
    shipsClearCameraFollow();
    std::optional<PausedGame> paused;
    if (!netGameActive()) paused.emplace();
    // The world follows the player, so the camera has to be here before it becomes his ship.
    if (!spaceIsCurrentLocation(camera->location)) shipSetLocationAndSend(camera, ship->location);
    shipMakePlayerShipDefault(camera);
    bridge().hudMessagesStart();

    const float side = randNext() & 1 ? -1.0f : 1.0f;
    const float height = randNext() & 1 ? 1.0f : -1.0f;
    const Vector offset = Vector{4 * side, height / 2, 4} * ship->radius;
    MakeCameraGoTo(ship, DVector(offset));
    MakeCameraFollow(ship, 0.75 * vectorLength(offset), std::numbers::pi / 4);
    bridge().keyLockFunctions(true);
}

int shipWarpAITick(Ship* ship) {
    if (!shipIsValid(ship) || !ship->flags2.has(ShipState2::warpAiTick)) return 0;
    // During the player's warp sequence, both the ships' update and the drawing come here.
    if (ship == shipGetPlayer()) {
        const int frame = mainGetFrameCount();
        if (std::exchange(effects->playerTickFrame, frame) == frame && warpSequenceActive())
            return 0;
    }
    return shipAITick(ship);
}
