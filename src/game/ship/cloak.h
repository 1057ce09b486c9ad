// The shimmer of ships that cloak or decloak.
#pragma once

void cloakLoadMesh();
void cloakFreeMesh();
void cloakDrawEffect();
