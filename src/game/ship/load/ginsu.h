// Gives the coarser levels of a model the wounds of the finest one.
//
// When a part breaks, its "FIXED" surfaces vanish and its "BROKEN" ones appear. A coarse level
// needs only the first kind: a surface "..._FIXED!tag" that the finest level has too is repeated
// with the look of each broken surface there that ends in the same "!tag".
#pragma once

struct Scene;

void ginsuTieSurfaces(const Scene& finest, Scene& coarse);
