// What the main view shows around the ships: the system's bodies, belts, clouds and nebulae.
#pragma once

#include "game/names.h"

struct Vector;

int spaceGetBackdropMode();
void spaceSetBackdropMode(int mode);
void systemUpdateFrame(Ship* viewed);
const Object3D* spaceGetSunObject();  // where the main light comes from, or null

void puffsDraw();
void puffsFree();
void atmosphereDraw();
void atmosphereUpdate();
void atmosphereTickNoop(Ship* ship);
void atmosphereFree();
void atmosphereFreeObject();
void atmosphereFogAt(const Vector& point);
int atmosphereGetFogAlpha();

void beltUpdateAll();
void beltDrawParticles();
void nebulaDrawAll();
void nebulaUpdateAll(float seconds);
