// Explosions, fires and lights on objects, and the pieces that a ship leaves.
#pragma once

void explosionsInit();
void explosionsFree();
void explosionsWorldStub();

void effectsUpdate();
void effectsDraw();
void effectsFreeAll();

void debrisInitStub();
void debrisFreeAll();
