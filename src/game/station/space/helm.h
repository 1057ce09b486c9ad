// The helm station.
#pragma once

struct Vector;

// For the map: a line whose greys run toward its end. It shows only while the helm is open.
void helmDrawCourseLine3D(const Vector& from, const Vector& to);
