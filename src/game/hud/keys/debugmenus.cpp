#include "game/hud/keys/debugmenus.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/light.h"
#include "engine3d/polyrender.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/warporders.h"
#include "game/core/callbacks.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/debugactions.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/shell/design/painttool.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/activation.h"
#include "game/text/stringsfile.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/weapon/effects/weaponlights.h"
#include "game/world/objects.h"
#include "game/world/puffs.h"
#include "Wbx/font.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int slotCount = 16, listedSlots = 10, menuFont = 8;
constexpr size_t deepestStack = 32;
constexpr std::string_view cheatTitle = "Cheat menu", tweakTitle = "Tweak menu";

using Action = std::function<void()>;
struct Slot {
    int number;
    std::string text;
    Action action = {};
};
struct KeyMenu {
    std::string_view title;
    std::vector<Slot> slots;  // the others do nothing
};

KeyMenu cheatMenu();

struct Menus {
    KeyMenu current = cheatMenu();
    std::vector<KeyMenu> stack;
    double tweakFactor = 1;
    bool scriptDebug = false;
    TimedEvent hail;
};
ProgramState<Menus> menus;

void keyMenuPush(KeyMenu menu) {
    if (menus->stack.size() < deepestStack) menus->stack.push_back(std::move(menus->current));
    menus->current = std::move(menu);
}

const Slot* slotAt(int number) {
    const auto found = std::ranges::find(menus->current.slots, number, &Slot::number);
    return found == menus->current.slots.end() ? nullptr : &*found;
}

Action open(KeyMenu (*menu)()) {
    return [menu] { keyMenuPush(menu()); };
}

// Without that ship, these do nothing.
template <class Do>
Action onPlayer(Do action) {
    return [action] {
        if (Ship* const player = shipGetPlayer()) action(player);
    };
}
template <class Do>
Action onTarget(Do action) {
    return onPlayer([action](Ship* player) {
        if (Ship* const target = shipTargetShip(player)) action(target);
    });
}

Action order(const char* word) {
    return onPlayer([word](Ship* player) { IssueAICommand(player, word); });
}
Action manualFire(int group, bool on) {
    return onPlayer([=](Ship* player) { shipSetWeaponGroupFlag(player, group, on); });
}

// --- Menus that list what is there --------------------------------------------------------------

std::string contactName(const CommEntry& entry) {
    if (entry.object) return entry.object->name;
    if (!entry.ship) return stringsText(62);
    if (shipIsExternalCamera(entry.ship.get())) return stringsText(61);
    return entry.ship->flags.has(ShipState::identified) ? entry.ship->name : entry.ship->className;
}

void hail(Ship* player, const CommEntry& entry) {
    shipSetCommSelection(player, entry);
    eventDelete(menus->hail);
    keyMenuClose();
    menus->hail = eventAdd(onPlayer([](Ship* ship) {
                               if (ship->comm) resourceEngage(ship->comm);
                           }),
                           0);
}

void openCommunications(Ship* player) {
    if (!player->comm) return;
    KeyMenu menu{"Communications", {}};
    if (const CommList* const list = shipGetCommList(player))
        for (int slot = 0; const CommEntry& entry : list->entries) {
            if (slot == listedSlots) break;
            menu.slots.push_back(
                {slot++, contactName(entry), onPlayer([entry](Ship* ship) { hail(ship, entry); })});
        }
    keyMenuPush(std::move(menu));
}

void openSubTargets(Ship* target) {
    KeyMenu menu{"SubTargets", {}};
    const auto list = [&menu](Resource& system) {
        const int slot = static_cast<int>(menu.slots.size());
        if (slot == listedSlots || !system.has(ResourceFlag::damagePainted)) return;
        menu.slots.push_back(
            {slot, system.name, onTarget([kept = Ref<Resource>(&system)](Ship* now) {
                 if (kept && kept->ship == now) shipSetSubtarget(shipGetPlayer(), kept.get());
             })});
    };
    for (const auto& top : target->resources) resourceForEach(top->children, list);
    keyMenuPush(std::move(menu));
}

// --- The fixed menus ----------------------------------------------------------------------------

KeyMenu navigationMenu() {
    return {"Navigation",
            {{10, "Go to screen", onPlayer(debugGoToHelm)},
             {14, "Warp", onPlayer(shipWarpToStoredDestination)}}};
}

KeyMenu weaponsMenu() {
    return {"Weapons",
            {{0, "Manual-fire primary", manualFire(0, true)},
             {1, "Manual-fire secondary", manualFire(1, true)},
             {2, "Manual-fire heavy", manualFire(2, true)},
             {3, "Auto-fire primary", manualFire(0, false)},
             {4, "Auto-fire secondary", manualFire(1, false)},
             {5, "Auto-fire heavy", manualFire(2, false)},
             {6, "Gunnery Chair", onPlayer(debugToggleGunnery)},
             {11, "Subtargets", onTarget(openSubTargets)}}};
}

KeyMenu mainMenu() {
    return {"Main menu",
            {{1, "Navigation", open(navigationMenu)},
             {2, "Communications", onPlayer(openCommunications)},
             {3, "Weapons", open(weaponsMenu)},
             {6, "Emerg. turn", onPlayer(shipStartEmergencyTurn)},
             {7, "Emerg. stop", order("EStop")},
             {8, "Emerg. reverse", order("EReverse")},
             {9, "Pursue to warp", onPlayer([](Ship*) { warpToTarget(); })},
             {10, "Cloak", onPlayer(debugToggleCloak)},
             {11, "Stop", AllStop},
             {12, "Accelerate", Accelerate},
             {13, "Decelerate", Decelerate},
             {14, "Tractor", onPlayer([](Ship* player) { tractorBeamOn(player, nullptr); })},
             {15, "Target Ship", onPlayer(shipAutoTarget)}}};
}

KeyMenu graphicsMenu() {
    return {"Graphics",
            {{0, "Mipmap on", [] { polyMipControls().byDistance = true; }},
             {1, "Mipmap off", [] { polyMipControls().byDistance = false; }},
             {2, "Animation", onPlayer(debugAskAnimation)},
             {3, "Screen Shot", keyScreenshot},
             {4, "Puffs On", atmosphereDebugOn},
             {5, "Puffs Off", atmosphereDebugOff},
             {6, "Weapon Lights On", phaserWeaponLightsOn},
             {7, "Weapon Lights Off", phaserWeaponLightsOff},
             {8, "Low-res textures", [] { polyMipControls().detailReduction = 2; }},
             {9, "Medium-res textures", [] { polyMipControls().detailReduction = 1; }},
             {10, "Hi-res textures", [] { polyMipControls().detailReduction = 0; }},
             {11, "Default Ambient", [] { lightSetAmbient(0.1f); }},
             {12, "Ambient Up", [] { lightAddAmbient(0.01f); }},
             {13, "Ambient Down", [] { lightAddAmbient(-0.01f); }},
             {14, "Larger FOV", [] { debugWidenView(0.01f); }},
             {15, "Smaller FOV", [] { debugWidenView(-0.01f); }}}};
}

KeyMenu paintMenu() {
    return {"Paint menu",
            {{0, "Paint mode", debugTogglePaintMode},
             {1, "Save", debugSavePaint},
             {2, "Paint all", editPaintAll},
             {3, "Unpaint all", editUnpaintAll},
             {4, "Boom", debugBlowUpOthers},
             {5, "Panic Button", onPlayer(debugSteady)},
             {15, "Load All Ships", shipsWriteTextureReport}}};
}

// There are no values to tweak at present.
KeyMenu tweakMenu() {
    return {tweakTitle,
            {{10, "Next Page"},
             {11, "Prev Page"},
             {12, "Increase"},
             {13, "Decrease"},
             {14, "Coarser", [] { menus->tweakFactor *= 2; }},
             {15, "Finer", [] { menus->tweakFactor /= 2; }}}};
}

KeyMenu balanceMenu() {
    return {"Balance menu",
            {{0, "Collision on", shipCollisionsOn},
             {1, "Collision off", shipCollisionsOff},
             {2, "Invulnerability on", [] { shipPlayerInvulnerable() = true; }},
             {3, "Invulnerability off", [] { shipPlayerInvulnerable() = false; }},
             {4, "Set Jam Team", onPlayer(debugAskTeam)}}};
}

KeyMenu scriptMenu() {
    KeyMenu menu{"Script menu", balanceMenu().slots};
    menu.slots.push_back({5, "Toggle debug", [] { menus->scriptDebug = !menus->scriptDebug; }});
    menu.slots.push_back({6, "Event Report", callbackDumpAll});
    return menu;
}

KeyMenu cheatMenu() {
    return {cheatTitle,
            {{0, "AI Cmd", onPlayer(debugAskCommand)},
             {1, "Toggle camera", debugToggleCamera},
             {2, "Next ship", debugTakeNextShip},
             {3, "Graphics Menu", open(graphicsMenu)},
             {4, "Pause", [] { mainSetPaused(!mainIsPaused()); }},
             {5, "Warp target ship", onTarget(shipWarpToStoredDestination)},
             {6, "Balance Menu", open(balanceMenu)},
             {7, "Script Menu", open(scriptMenu)},
             {8, "Zoom out", debugZoomOut},
             {9, "Zoom in", debugZoomIn},
             {10, "Game Menu", open(mainMenu)},
             {11, "Paint Menu", open(paintMenu)},
             {12, "Nuke targeted", onTarget(shipStartExplosion)},
             {13, "Tweak Menu", open(tweakMenu)},
             {14, "Kill resource", onTarget(debugAskSystemToKill)},
             {15, "Load ship", debugAskShipToLoad}}};
}

}  // namespace

void keyDebugMenuReset() {
    menus->current = cheatMenu();
    menus->stack.clear();
}

void keyDebugMenuRun(int number) {
    hudSetSubMenuVisible(true);
    // A copy, since an action may replace its own menu.
    if (const Slot* const slot = slotAt(number); slot && slot->action) Action(slot->action)();
}

bool keyDebugMenuBack() {
    if (menus->stack.empty()) {
        hudSetSubMenuVisible(false);
        return false;
    }
    menus->current = std::move(menus->stack.back());
    menus->stack.pop_back();
    return true;
}

std::string keyDebugMenuTitle() { return std::string(menus->current.title); }
std::string keyDebugMenuText(int slot) { return slotAt(slot) ? slotAt(slot)->text : "Nothing"; }

void keyDrawSubMenu() {
    constexpr const char* labels[slotCount] = {"; ", "a ", "s ", "d ",  "f ", "g ", "h ", "j ",
                                               "k ", "l ", ". ", "Ent", "+ ", "- ", "* ", "/ "};
    constexpr uint32_t cyan = 0x001F1F, blue = 0x00001F, white = 0x1F1F1F;
    constexpr int rows = 6;
    const Ship* const player = shipGetPlayer();
    if (!hudSubMenuVisible() || !player) return;
    const SelectedFont font(menuFont);
    const auto print = [](int place, uint32_t color, const std::string& text) {
        debugTextAdd(180 + 280 * (place / rows) / 3,
                     350 + place % rows * fontCurrent().lineHeight(), color, 1, "%s", text.c_str());
    };
    for (int slot = 0; slot < slotCount; ++slot)
        print(slot, cyan, labels[slot] + (": " + keyDebugMenuText(slot)));
    if (menus->current.title == cheatTitle) print(slotCount, blue, player->name);
    if (menus->current.title == tweakTitle)
        print(slotCount, blue, textFormat("Factor: %lg", menus->tweakFactor));
    print(slotCount + 1, white,
          "Esc: " + std::string(menus->stack.empty() ? "Exit sim" : menus->stack.back().title));
}
