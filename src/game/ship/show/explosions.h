// The pictures and sounds of explosions, from "explos.xcg".
//
// A ship's definition names the graphic of its last blast; hits take any one of a class.
#pragma once

#include "engine3d/sprite.h"

#include <memory>
#include <string>
#include <string_view>

enum class ExplosionClass { none = -1, fire1, fire2, phaser };

struct ExplosionGraphic {
    std::string name;
    std::unique_ptr<SpriteTemplate> sprite;
    int color = 0;  // in the palette; 0: none
};

void explosionsInit();  // once at start-up
void explosionsFree();
void explosionsWorldStub();
void explosionsRead(std::string_view text);  // adds the graphics of these lines
void explosionSoundsPreload();
void explosionSoundsRelease();

const ExplosionGraphic* explosionFind(std::string_view name);  // in any letter case, or null
// By chance, among as many as the player's option allows. Null when the class has none.
const ExplosionGraphic* explosionPick(ExplosionClass kind);
const Vector& explosionLightColour();
