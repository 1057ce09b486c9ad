// What follows from the points and polygons of a 3D object: normals, bounds, and the arrays by
// vertex.
#pragma once

#include <vector>

struct Object3D;

// Normals of the polygons and smoothed normals of their vertices, for the object, its descendants
// and its following siblings. Vertex normals that are there already stay.
void objectComputeNormals(Object3D* object);
float objectComputeBounds(Object3D* object);  // returns the radius

// Changes the geometry, and so every clone. A factor of 0 leaves its axis as it is.
void objectScale(Object3D* object, float sx, float sy, float sz);

// Makes the arrays by vertex slot fit the polygons, for those who build or change polygons.
void objectPrepareVertexArrays(Object3D* object);
void objectUnsharePolygons(Object3D* object);  // from now on changes to them are its own
void objectShareGeometry(Object3D* object, const Object3D* source);  // of the same model

// Takes the object and its descendants down to a depth apart, each with its place applied to its
// geometry. Depth 0 is the object alone.
std::vector<Object3D*> objectFlatten(Object3D* object, int depth);
