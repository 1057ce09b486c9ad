// The shimmer of a ship that cloaks: what lies behind it, drawn again on a rippling mesh.
#pragma once

void cloakLoadMesh();  // for a mission's world
void cloakFreeMesh();

// Over this rectangle of the screen, in this frame. The depth is polyGetLastMinDepth's.
void cloakAddEffect(int left, int top, int right, int bottom, int depth, float visibility);
void cloakDrawEffect();  // the renderer calls it after the opaque scene
