// The reader of LightWave scenes (".lws"): which objects hang on which, and how they move.
//
// Objects are told apart by name: a second "dish.lwo" becomes "dish.lwo-1" and shares the model of
// the first. Later animations of a scene find their objects by these names.
#pragma once

#include "engine3d/scene.h"

#include <string>
#include <string_view>

// Models are looked for in folder + "obj/". The result is null for a text that is no scene or
// doesn't fit the given one, which then stays as it was; for a damaged one fatal tells the reason.
[[nodiscard]] Scene* sceneReadText(Scene* scene, std::string_view text, std::string_view folder,
                                   std::string_view pool, std::string& fatal);
