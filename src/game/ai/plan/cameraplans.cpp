#include "game/ai/plan/cameraplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan CameraFollowPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("CameraFollowPlan");
}

Plan CameraFollowPlan2(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("CameraFollowPlan2");
}

Plan CameraFlyByPlan(DVector, DVector, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CameraFlyByPlan");
}

Plan CameraPanPlan(DVector, DVector, DVector, double) {
    NOT_YET();
    return std::make_shared<RPlan>("CameraPanPlan");
}
