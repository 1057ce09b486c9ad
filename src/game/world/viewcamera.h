// The main view's camera on its ship, and the object viewer.
#pragma once

#include "game/names.h"

void viewAttachCamera(Camera* camera, Ship* ship);  // null: it is on no ship
void viewFreeCamera();
Object3D* cameraGetRootObject();
bool cameraIsAttachedTo(const Object3D* object);

int viewerSetActive(int active);
bool viewerIsActive();
