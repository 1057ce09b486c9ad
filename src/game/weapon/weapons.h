// Everything that flies or burns between ships, frame by frame.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

void phaserInit();
void phaserUpdateAll();
void phaserDrawAll();
void phaserFreeAll();

void shotInit();
void shotUpdateAll();
void shotDrawAll();
void shotFreeAll();

void specialWeaponsUpdate();
void specialWeaponsPurge();
void specialWeaponsDraw();
void specialWeaponsReset();

void pointmgrInit();
void pointmgrUpdate();
void pointmgrDrawAll();
void pointmgrFreeAll();

bool plasmaBlendTableMissing();
void plasmaInitBlendTable();

void warpFlashDrawAll(int advance);
int shipWarpAITick(Ship* ship);

// The whole file, kept in memory from its first use on; empty when it can't be read.
std::span<const uint8_t> fileCacheGet(std::string_view name,
                                      const std::function<void(std::span<const uint8_t>)>& loaded);
