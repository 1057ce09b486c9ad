// Work on a finished model: cutting parts out of it, marking places, making it coarser.
#pragma once

#include "tools/paint/modeller.h"

#include <functional>

namespace make {

struct Box {
    Vector low, high;
};

Box boundsOf(const Model&);
float radiusOf(const Model&);

uint16_t addSurface(Model&, const ModelSurface&);  // or finds the one of that name
void addPolygon(Model&, const Ring& corners, uint16_t surface);
// A surface of one point, by whose name the game finds a place on the model.
void addMark(Model&, const std::string& name, Vector place, std::array<uint8_t, 3> color = {});
// Takes away the points and surfaces that no polygon uses.
void tidy(Model&);

// Cuts the polygons along the box's sides, and returns those that then lie inside. Polygons whose
// surface `spared` accepts are left alone.
std::vector<size_t> cutOut(Model&, const Box&,
                           const std::function<bool(const ModelSurface&)>& spared);

// The edges along which these polygons meet the box's sides: one list for each solid that was cut.
struct Edge {
    Vector from, to;
};
std::vector<std::vector<Edge>> cutEdges(const Model&, const std::vector<size_t>& polygons,
                                        const Box&);

// Points within a cell of this size become one, the outermost, so that the outline stays. Marks
// are left out, and self-lit polygons stay as they are.
Model coarsened(const Model&, float cell);

}  // namespace make
