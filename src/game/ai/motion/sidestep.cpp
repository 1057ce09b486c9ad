#include "game/ai/motion/sidestep.h"

#include "base/notyet.h"

Course obstacleSidestepSolver(const Ship*, const SweptSphere&, const DVector&, const DVector&,
                              double) {
    NOT_YET();
    return {};
}
