// Builds the polygons of a model from a few kinds of solid.
//
// Every face is turned outward by itself. A skin has one surface for each direction that a face can
// look in, because images are laid over a model from above, from the side and from ahead.
#pragma once

#include "tools/formats/lightwave.h"

#include <map>
#include <optional>

namespace make {

struct Skin {
    uint16_t above = 0, beside = 0, ahead = 0;  // surfaces of the model
};

using Ring = std::vector<Vector>;

Vector middleOf(const Ring&);
Vector areaOf(const Ring&);  // its normal, as long as twice its area
Ring cornersOf(const Model&, const ModelPolygon&);

// Where the model is met from `eye`, at most 500 away. `side` points from the model to the eye.
struct Spot {
    Vector place, normal;
};
std::optional<Spot> seenFrom(const Model&, Vector eye, Vector side);

class Modeller {
public:
    // All that is built while this is set is built on the other side (-x) too.
    bool mirrored = false;

    Skin flatSkin(const ModelSurface&);
    // One image a direction, each laid over the box of this size around the centre.
    Skin mappedSkin(const ModelSurface&, const std::array<std::string, 3>& images, Vector size,
                    Vector centre = {});

    void face(const Ring& corners, const Skin&, Vector inside);

    // A body along a line of cross-sections, each with the same number of corners.
    enum class Ends { open, closed };
    void loft(const std::vector<Ring>&, const Skin&, Ends = Ends::closed);

    // A block whose top is smaller by `slope` on each side, or moved by `lean`.
    void block(Vector low, Vector high, const Skin&, Vector slope = {}, Vector lean = {});

    // A flat plate of this outline, seen from above, whose rims are cut off by `edge`.
    void plate(const std::vector<std::array<float, 2>>& outline, float bottom, float top,
               float edge, const Skin&);

    // A strip of light thrown on the model from a line beside it. `side` points from the model to
    // the line. Where the line looks past an edge, the strip has a gap.
    void strip(Vector from, Vector to, Vector side, float width, const Skin&);

    Model model;

private:
    uint16_t point(Vector);
    void add(const Ring& corners, const Skin&, Vector inside);

    std::map<std::array<int, 3>, uint16_t> known;
};

}  // namespace make
