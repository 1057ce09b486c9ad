// Bodies that let the game run without weapons until they are there.
#include "base/state.h"
#include "game/weapon/weapons.h"

namespace {

struct Plasma {
    bool tableBuilt = false;
};
ProgramState<Plasma> plasma;

}  // namespace

void phaserInit() {}
void phaserUpdateAll() {}
void phaserDrawAll() {}
void phaserFreeAll() {}
void shotInit() {}
void shotUpdateAll() {}
void shotDrawAll() {}
void shotFreeAll() {}
void specialWeaponsUpdate() {}
void specialWeaponsPurge() {}
void specialWeaponsDraw() {}
void specialWeaponsReset() {}
void pointmgrInit() {}
void pointmgrUpdate() {}
void pointmgrDrawAll() {}
void pointmgrFreeAll() {}
bool plasmaBlendTableMissing() { return !plasma->tableBuilt; }
void plasmaInitBlendTable() { plasma->tableBuilt = true; }
void warpFlashDrawAll(int) {}
int shipWarpAITick(Ship*) { return 0; }
std::span<const uint8_t> fileCacheGet(std::string_view,
                                      const std::function<void(std::span<const uint8_t>)>&) {
    return {};
}
