// A process that measures its ship against a fly curve in every frame, and never ends. No plan uses
// it at present.
#pragma once

#include "game/ai/core/process.h"

// The first cell points at an RFlyCurve; the process idles once that is gone. The other two get the
// point where the ship would join the curve, and the curve's direction there.
ProcessPtr RFollowCurve(PointerCell curve, VectorCell point, VectorCell heading);
