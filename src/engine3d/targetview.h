// The head-up display's target view: while an object is drawn, it is drawn a second time, seen
// from the target's direction and fitted into a small rectangle of the screen.
#pragma once

struct Object3D;

// The rectangle is in screen pixels; size is the radius to fit into it.
void polySetTargetView(Object3D*, int x0, int y0, int x1, int y1, float size);
void polyClearTargetView();
void polySetTargetViewObject(Object3D*);  // stands in for the target's children, until cleared

// Added to every drawn vertex: pixels, and the depth that the object's nearest point had.
struct TargetViewOffsets {
    float x = 0, y = 0;
    float depth = 0;
};
TargetViewOffsets polyGetTargetViewOffsets();
void polySetTargetViewOffsets(const TargetViewOffsets&);
