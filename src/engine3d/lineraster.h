// Edges of wires, between projected vertices. For engine3d itself.
#pragma once

struct PolyVertex;

void polyDrawEdge(const PolyVertex&, const PolyVertex&, int colour, bool flat);
