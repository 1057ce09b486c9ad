#include "engine3d/deferred.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/executelist.h"
#include "engine3d/library.h"
#include "engine3d/object.h"
#include "engine3d/polyrender.h"
#include "engine3d/prepared.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "engine3d/viewspace.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int mostHudPolygons = 64;
constexpr size_t mostHudPoints = 31;

struct Entry {
    PreparedPolygon polygon;
    int mipLevel = 0;
    bool isSprite = false;
    Ref<SpriteInstance> sprite;  // gone when its owner frees it before the frame ends
    float depthOffset = 0, scale = 1;
};

// Entries keep their memory from frame to frame.
struct Queue {
    std::vector<Entry> entries;
    size_t count = 0;

    Entry& add() {
        if (count == entries.size()) entries.emplace_back();
        return entries[count++];
    }
};

struct Deferred {
    Queue byDepth, overlay;
    Queue spare;  // what is being drawn: others may be queued meanwhile
    std::vector<const Entry*> order;
    PreparedPolygon hudPolygon;  // the one being made
    int hudPolygons = 0;
    float hudDepth = 0;
};
ProgramState<Deferred> deferred;

// Glows cross each other, so no order is right for them: one that wrote its depth would cut holes
// into those that follow.
bool isGlow(const PreparedPolygon& polygon) {
    const TextureEntry* texture = textureGetEntry(polygon.textureId);
    return !polygon.overlay && texture && texture->formatIndex != 0 &&
           !(texture->flags & textureColourModulated);
}

void drawEntry(const Entry& entry) {
    if (!entry.isSprite) {
        const bool glow = isGlow(entry.polygon);
        if (glow) d3d_ZWriteDisable();
        polyDrawDeferredPolygon(entry.polygon, entry.mipLevel);
        if (glow) d3d_ZWriteEnable();
    } else if (entry.sprite && entry.polygon.nearest > deferred->hudDepth) {
        spriteDrawScaled(*entry.sprite, entry.depthOffset, entry.scale);
    }
}

void drawQueue(Queue& queue, bool sorted) {
    std::swap(queue, deferred->spare);
    Queue& drawn = deferred->spare;
    if (cameraGetBuffer()) {
        auto& order = deferred->order;
        order.clear();
        for (size_t i = 0; i < drawn.count; ++i) order.push_back(&drawn.entries[i]);
        // Equal depths keep their order, so that they don't flicker.
        if (sorted)
            std::ranges::stable_sort(order, std::greater{},
                                     [](const Entry* e) { return e->polygon.nearest; });
        for (const Entry* entry : order) drawEntry(*entry);
    }
    drawn.count = 0;
    // The larger one serves the next frame.
    if (queue.count == 0 && queue.entries.size() < drawn.entries.size()) std::swap(queue, drawn);
}

void polyDrawDeferred(bool overlayToo) {
    polyClearRipple();
    spriteSetDirect();
    drawQueue(deferred->byDepth, true);
    if (overlayToo) drawQueue(deferred->overlay, false);
    deferred->hudPolygons = 0;
}

}  // namespace

void polyFinishFrame() {
    polyDrawDeferred(false);
    polyResetDeferredQueue();
    objectLibServices().cloakDrawEffect();
    polyDrawDeferred(true);
    polyResetOverlayQueue();
    // Points and dust test the depth of this scene next, so it has to be on its way.
    d3d_Flush();
}
void polyFlushQueues() { polyFinishFrame(); }

void polyResetDeferredQueue() {
    deferred->byDepth.count = 0;
    spriteSetQueued();
}
void polyResetOverlayQueue() { deferred->overlay.count = 0; }

void polyQueuePolygon(const PreparedPolygon& polygon, int mipLevel) {
    Entry& entry = (polygon.overlay ? deferred->overlay : deferred->byDepth).add();
    entry.polygon = polygon;
    entry.polygon.mipDistances = {};  // they are the object's, which may go before the frame ends
    entry.mipLevel = mipLevel;
    entry.isSprite = false;
    entry.sprite.reset();
}

void polyQueueSprite(SpriteInstance& sprite, float depthOffset, float scale) {
    if (!cameraGetBuffer()) return;
    Vector projected;
    worldProjectPointZ(sprite.position, projected);
    Entry& entry = deferred->byDepth.add();
    entry.polygon.nearest = projected.z;
    entry.isSprite = true;
    entry.sprite = &sprite;
    entry.depthOffset = depthOffset;
    entry.scale = scale;
}

// --- HUD polygons -------------------------------------------------------------------------------

void polySetHudDepth(int depth) { deferred->hudDepth = static_cast<float>(depth); }

bool polyDrawHudPolygon(std::span<const HudPoint> points, float red, float green, float blue,
                        float alpha) {
    return polyDrawHudPolygonEx(points, red, green, blue, alpha, 0);
}

bool polyDrawHudPolygonEx(std::span<const HudPoint> points, float red, float green, float blue,
                          float alpha, int textureId) {
    if (deferred->hudPolygons >= mostHudPolygons) return false;
    ++deferred->hudPolygons;
    if (points.size() > mostHudPoints) return false;

    PreparedPolygon& polygon = deferred->hudPolygon;
    polygon.vertices.clear();
    for (const HudPoint& point : points) {
        PolyVertex v;
        v.screenX = static_cast<float>(point.x);
        v.screenY = static_cast<float>(point.y);
        v.depth = deferred->hudDepth;
        v.colour = {red, green, blue};
        v.u = point.u;
        v.v = point.v;
        v.alpha = alpha;
        polygon.vertices.push_back(v);
    }
    polygon.kind = kindTranslucent;
    polygon.nearest = deferred->hudDepth;
    polygon.colour = 0x80FFFFFFu;
    polygon.lightColour = 0xFFFFFF;
    polygon.textureId = textureId;
    const TextureEntry* texture = textureGetEntry(textureId);
    polygon.textureWidth = texture ? texture->width : 1;
    polygon.textureHeight = texture ? texture->height : 1;
    polygon.mipByDistance = false;
    polygon.overlay = true;

    const int detail = std::exchange(polyMipControls().detailReduction, 0);
    polyRenderTranslucent(polygon);
    polyMipControls().detailReduction = detail;
    return true;
}
