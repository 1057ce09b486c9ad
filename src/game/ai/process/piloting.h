// What the manoeuvres are made of.
//
// A solver is a function from what a ship knows (a Pilot, and Sightings of others) to a Course: the
// point at which it wants to be after this frame, and its heading there. It lays out the whole way
// anew in each frame, and takes one step along it. A thin process writes the course into two cells,
// from which a helm (helm.h) steers.
#pragma once

#include "game/ai/agent/shipprocess.h"

struct Pilot {
    Pilot(const Ship* own, double frameTime);
    explicit Pilot(const ShipStep& step) : Pilot(step.ship, step.dt) {}

    Course hold() const { return {position, forward}; }
    DVector reach(const DVector& wished) const;  // as far as it can turn; zero keeps the heading
    Course reachable(const Course& course) const { return {course.point, reach(course.heading)}; }
    double turnSpeed(double turnRadius) const;
    // Where it is after this frame, counted from a goal that is `distance` ahead and that it brakes
    // for: negative while it is still short of it.
    double profile(double distance, double cruise, double endSpeed = 0) const;
    double progress(double distance, double cruise) const {
        return profile(distance, cruise) + distance;
    }
    Course straightTo(const DVector& goal, double cruise, double endSpeed = 0) const;

    const Ship* ship;
    double dt;
    DVector position, velocity, forward;  // in the world
    double radius, topSpeed, thrust, braking;
};

// Another ship as the agent perceives it.
struct Sighting {
    DVector position, velocity;
    DMatrix orientation;
    double radius = 0;

    DVector forward() const { return vec3Normalized(orientation.column(2)); }
};
Sighting perceive(RShipAI& agent, const Ship* other);

// --- Geometry

DVector unitOr(DVector v, const DVector& fallback);       // the fallback is for a zero vector
double angleBetween(const DVector& a, const DVector& b);  // exact for small angles too

// It is flown about its axis by the right hand. A radial is a unit vector from its centre.
struct Circle {
    Circle(const DVector& middle, const DVector& normal, double size);

    Course along(const DVector& radial, double arc) const;
    double arcBetween(const DVector& a, const DVector& b) const {
        return radius * angleBetween(a, b);
    }

    DVector centre, axis;
    double radius;  // never 0
};

// The way onto a circle from a point in its plane: from outside the tangent, from inside an arc of
// half its radius.
struct CircleEntry {
    // The radial points toward the start, which is `distance` from the centre.
    CircleEntry(const Circle& onto, const DVector& radial, double distance);

    Course at(double s) const;  // counted from the joint, and on along the circle

    Circle circle;
    bool fromInside;
    DVector joint;  // a radial
    double length;
};

// From a point within the sphere of the diameter from `start` to `goal`: the circle through all
// three. None when they lie on a line.
struct GoalArc {
    Circle circle;
    DVector goalRadial;
    double length = 0;
};
std::optional<GoalArc> arcToGoal(const DVector& start, const DVector& goal, const DVector& point);

// --- Processes

struct CourseCells {
    Status set(const Course& course) const;  // it goes on running
    Status hold(const Ship* ship) const { return holdCourse(ship, point, heading); }

    VectorCell point, heading;
};

// Processes that never end, and write what a solver says. The second holds the ship's course while
// the other ship is gone.
ProcessPtr solverProcess(const char* name, RRSVarList in, CourseCells out,
                         std::function<Course(const ShipStep&, const Pilot&)> solve);
ProcessPtr solverProcessBy(
    const char* name, ShipCell other, RRSVarList in, CourseCells out,
    std::function<Course(const ShipStep&, const Pilot&, const Sighting&)> solve);
