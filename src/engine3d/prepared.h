// A polygon on its way to the screen: what the pipeline prepares, the renderers draw and the
// queues keep. For engine3d itself.
#pragma once

#include "engine3d/targetview.h"
#include "math/vector.h"

#include <cstdint>
#include <span>
#include <vector>

struct PolyVertex {
    Vector view;
    float screenX = 0, screenY = 0;  // pixels within the view
    float depth = 0;                 // depth value
    Vector colour;                   // red, green, blue; 1 is full
    float u = 0, v = 0;              // texels
    float alpha = 1;
};

struct PreparedPolygon {
    std::vector<PolyVertex> vertices;
    int kind = 0;       // PolygonKind
    float nearest = 0;  // depth value

    uint32_t colour = 0;  // 0x80RRGGBB, or a palette index

    int textureId = 0;
    int textureWidth = 1, textureHeight = 1;
    int framePhase = 0;  // of a colour-cycling texture
    bool randomFrames = false;
    std::span<const float> mipDistances;
    bool mipByDistance = true;

    uint32_t lightColour = 0;  // 0x00RRGGBB: the brightness of what lies under the texture
    int fogAlpha = 255;        // 255 is clear
    TargetViewOffsets offset;
    bool overlay = false;  // drawn after everything else, without fog
};

// Draws it as the render level and its kind tell.
void polyRender(const PreparedPolygon&);
// Now, when its texture lets it; else it joins the queue of its depth, or the overlay's.
void polyRenderTranslucent(const PreparedPolygon&);

// Moves the texture while the object's surface sways.
void polyApplyRipple(PreparedPolygon&);

void polyQueuePolygon(const PreparedPolygon&, int mipLevel);
// What came back from the queue.
void polyDrawDeferredPolygon(const PreparedPolygon&, int mipLevel);

// An edge of a wire.
void polyDrawEdge(const PolyVertex&, const PolyVertex&, int colour, bool flat);

// Empties what is known of the object drawn last.
void polyForgetLastDrawn();
// Counts a pixel and its depth value in.
void polyCountLastDrawn(float screenX, float screenY, float depth);
