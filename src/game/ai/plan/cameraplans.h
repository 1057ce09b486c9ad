// Plans that fly the external camera.
#pragma once

#include "game/ai/core/process.h"

Plan CameraFollowPlan(Ship* subject, double distance, double angle);
Plan CameraFollowPlan2(Ship* subject, DVector offset);
Plan CameraFlyByPlan(DVector direction, DVector offset, Ship* subject);
Plan CameraPanPlan(DVector from, DVector offset, DVector to, double seconds);
