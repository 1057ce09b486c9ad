// Two tools for 3D models, behind debug keys.
//
// With the ship tool a designer clicks polygons of the edit ship and ties them to its systems,
// which a paint menu lists. The other tool names points on world objects as targets.
#pragma once

#include "game/names.h"

void mainSetEditShip(Ship* ship);
Ship* mainGetEditShip();

// A polygon's area is its place among all polygons of the model, counted from 1.
void editPaintArea(Ship* ship, Object3D* part, int polygon);
void editUnpaintArea(Ship* ship, Object3D* part, int polygon);
void editPaintAll();
void editUnpaintAll();
enum EditPaint { editFlagPolygons = 0, editUnflagPolygons = 1, editColorPolygons = 2 };
void editApplyPaint(Ship* ship, int mode);
void editSaveAreas(Ship* ship);  // polygons with the same systems share an area in the file
void editRefreshDamageTextures();
bool editIsPaintableResource(const Resource* resource);

void mainPaintMenu(Ship* ship);  // null closes it
void mainPickPolygonTool();      // after a click
void mainNameTargetTool();
