// The main view's camera on its ship: on the bridge, outside, or behind it.
//
// The tick attaches it anew for each frame. Mode and direction stay until the mission ends.
#pragma once

#include "game/names.h"

// Scripts see the numbers of both.
enum class CameraMode : int { eye = 0, external = 1, chase = 2 };
enum class ViewDirection : int { fore, aft, port, starboard, dorsal, ventral };

void viewAttachCamera(Camera* camera, Ship* ship);  // null: it is on no ship
void viewFreeCamera();
void viewSetCameraMode(CameraMode mode);  // the eye then looks ahead
CameraMode viewGetCameraMode();
void viewSetDirection(ViewDirection direction);

// Of the current camera.
Object3D* cameraGetRootObject();
bool cameraIsAttachedTo(const Object3D* object);
