// The gas cloud of a star system: a large dome whose shell fogs the view. At most one is current,
// that of the current location. The fog of each frame is settled here, an atmosphere's too.
#pragma once

#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

#include <string_view>

void gasCloudCreate(std::string_view model, const Vector& position, double radius,
                    const Matrix& orientation, const Location& location);
void gasCloudsFreeAll();
void puffsDraw();  // draws nothing: selects the current cloud, once a frame

// These are about the current cloud.
Object3D* atmosphereGetObject();
void atmosphereFreeObject();
double atmosphereDepthAtCamera();  // the inner radius of its shell; 0 without a cloud
bool cameraInAtmosphere();         // in its shell

void atmosphereDraw();     // draws the cloud, and sets the frame's fog
bool atmosphereIsFoggy();  // at the camera, as that has found it
void atmosphereFogAt(const Vector& point);
int atmosphereGetFogAlpha();  // of that point: 255 is clear
