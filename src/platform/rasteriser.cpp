#include "platform/rasteriser.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <condition_variable>
#include <csignal>
#include <deque>
#include <immintrin.h>
#include <mutex>
#include <thread>

namespace {

// Primitives that are sorted into tiles at a time. Every tile looks into every chunk, so a long
// list has larger ones.
constexpr int smallestChunk = 256, largestChunk = 4096, chunksPerList = 24;
constexpr int smallList = 48;        // primitives that the caller draws itself
constexpr uint32_t queueLength = 8;  // lists on their way

// ---- Sorting into tiles ----

struct ChunkStart {
    int command = 0, element = 0;
};

// A part of a list whose triangles are sorted by the tiles that they touch.
class Chunk {
public:
    void sort(const RasterList& list, ChunkStart start, int size, int tilesAcross, int tilesDown);
    void collect(size_t tile, std::vector<const RasterTriangle*>& triangles) const;

private:
    using Corners = std::array<const D3DTLVERTEX*, 3>;

    void addTriangles(const RasterCommand& command, int first, int end);
    void addLines(const RasterCommand& command, int first, int end);
    void addPoints(const RasterCommand& command, int first, int end);
    void addWires(const Corners& corners, int flags, const D3DTLVERTEX* flat);
    void addLine(const D3DTLVERTEX& a, const D3DTLVERTEX& b, const D3DTLVERTEX* flat);
    void addPoint(const D3DTLVERTEX& vertex, const D3DTLVERTEX* flat);
    void addQuad(const std::array<D3DTLVERTEX, 4>& corners, const D3DTLVERTEX* flat);
    void addTriangle(const Corners& corners, const D3DTLVERTEX* flat);
    void addClipped(const Corners& corners, const D3DTLVERTEX* flat);
    void place(const Corners& corners, const D3DTLVERTEX* flat);
    const D3DTLVERTEX* vertex(int index) const {
        return static_cast<size_t>(index) < list_->vertices.size() ? &list_->vertices[index]
                                                                   : nullptr;
    }

    struct Tiles {
        uint8_t left, top, right, bottom;
    };

    const RasterList* list_ = nullptr;
    const RasterState* state_ = nullptr;
    std::vector<RasterTriangle> triangles_;
    std::vector<Tiles> tiles_;
    std::vector<uint32_t> starts_;  // in numbers_, for each tile and for the end
    std::vector<uint32_t> numbers_;
    std::deque<D3DTLVERTEX> made_;  // corners of lines and points, and those that clipping made
};

void Chunk::sort(const RasterList& list, ChunkStart start, int size, int tilesAcross,
                 int tilesDown) {
    list_ = &list;
    triangles_.clear();
    tiles_.clear();
    made_.clear();
    int left = size;
    for (size_t i = static_cast<size_t>(start.command); i < list.commands.size() && left > 0; ++i) {
        const RasterCommand& command = list.commands[i];
        const int end = std::min(command.count, start.element + left);
        state_ = &list.states[command.state];
        if (command.kind == RasterCommand::triangles) addTriangles(command, start.element, end);
        if (command.kind == RasterCommand::lines) addLines(command, start.element, end);
        if (command.kind == RasterCommand::points) addPoints(command, start.element, end);
        left -= end - start.element;
        start.element = 0;
    }

    const size_t tileCount = static_cast<size_t>(tilesAcross) * static_cast<size_t>(tilesDown);
    starts_.assign(tileCount + 2, 0);
    auto eachTile = [&](const Tiles& t, auto&& visit) {
        for (int y = t.top; y <= t.bottom; ++y)
            for (int x = t.left; x <= t.right; ++x) visit(static_cast<size_t>(y * tilesAcross + x));
    };
    for (const Tiles& t : tiles_) eachTile(t, [&](size_t tile) { ++starts_[tile + 2]; });
    for (size_t i = 2; i < starts_.size(); ++i) starts_[i] += starts_[i - 1];
    numbers_.resize(starts_.back());
    for (size_t i = 0; i < tiles_.size(); ++i)
        eachTile(tiles_[i],
                 [&](size_t tile) { numbers_[starts_[tile + 1]++] = static_cast<uint32_t>(i); });
}

void Chunk::collect(size_t tile, std::vector<const RasterTriangle*>& triangles) const {
    for (uint32_t i = starts_[tile]; i < starts_[tile + 1]; ++i)
        triangles.push_back(&triangles_[numbers_[i]]);
}

bool continuesStrip(const D3DTRIANGLE& triangle) {
    const int kind = triangle.flags & 0x1F;
    return kind == D3DTRIFLAG_ODD || kind == D3DTRIFLAG_EVEN;
}

void Chunk::addTriangles(const RasterCommand& command, int first, int end) {
    const auto* elements = static_cast<const D3DTRIANGLE*>(command.elements);
    // A strip's first corner gives its flat colour, and the strip may have begun in another chunk.
    int strip = first;
    while (strip > 0 && continuesStrip(elements[strip])) --strip;
    for (int i = first; i < end; ++i) {
        const D3DTRIANGLE& triangle = elements[i];
        if (!continuesStrip(triangle)) strip = i;
        const Corners corners{vertex(triangle.v1), vertex(triangle.v2), vertex(triangle.v3)};
        const D3DTLVERTEX* flat = vertex(elements[strip].v1);
        if (!corners[0] || !corners[1] || !corners[2] || !flat) continue;
        if (command.fillMode == D3DFILL_SOLID) {
            addTriangle(corners, flat);
        } else if (command.fillMode == D3DFILL_WIREFRAME) {
            addWires(corners, triangle.flags, flat);
        } else {
            for (const D3DTLVERTEX* corner : corners) addPoint(*corner, flat);
        }
    }
}

void Chunk::addWires(const Corners& corners, int flags, const D3DTLVERTEX* flat) {
    constexpr int edges[3] = {D3DTRIFLAG_EDGEENABLE1, D3DTRIFLAG_EDGEENABLE2,
                              D3DTRIFLAG_EDGEENABLE3};
    for (size_t i = 0; i < 3; ++i)
        if (flags & edges[i]) addLine(*corners[i], *corners[(i + 1) % 3], flat);
}

void Chunk::addLines(const RasterCommand& command, int first, int end) {
    const auto* elements = static_cast<const D3DLINE*>(command.elements);
    for (int i = first; i < end; ++i) {
        const D3DTLVERTEX *a = vertex(elements[i].v1), *b = vertex(elements[i].v2);
        if (a && b) addLine(*a, *b, a);
    }
}

void Chunk::addPoints(const RasterCommand& command, int first, int end) {
    const auto* elements = static_cast<const D3DPOINT*>(command.elements);
    for (int i = first; i < end; ++i)
        for (int k = 0; k < elements[i].count; ++k)
            if (const D3DTLVERTEX* point = vertex(elements[i].first + k)) addPoint(*point, point);
}

// Points and lines name pixels: the one at (3, 4) has its middle at (3.5, 4.5). A line covers one
// pixel of each column, or row when it is steep, and leaves out the last one, with which the next
// line begins.
void Chunk::addLine(const D3DTLVERTEX& a, const D3DTLVERTEX& b, const D3DTLVERTEX* flat) {
    const bool steep = std::fabs(b.sy - a.sy) > std::fabs(b.sx - a.sx);
    const bool backwards = steep ? b.sy < a.sy : b.sx < a.sx;
    // A middle on the near edge counts and one on the far edge doesn't, so a line that runs
    // backwards is moved by the smallest amount to own its first pixel and not its last.
    const float along = 0.5f + (backwards ? 1.0f / rasterSubpixels : 0.0f);
    std::array<D3DTLVERTEX, 4> corners{a, b, b, a};
    for (size_t i = 0; i < 4; ++i) {
        const float across = i >= 2 ? 1.0f : 0.0f;
        corners[i].sx += steep ? across : along;
        corners[i].sy += steep ? along : across;
    }
    addQuad(corners, flat);
}

void Chunk::addPoint(const D3DTLVERTEX& vertex, const D3DTLVERTEX* flat) {
    std::array<D3DTLVERTEX, 4> corners{vertex, vertex, vertex, vertex};
    for (size_t i = 0; i < 4; ++i) {
        corners[i].sx = std::floor(vertex.sx) + (i == 1 || i == 2 ? 1.0f : 0.0f);
        corners[i].sy = std::floor(vertex.sy) + (i >= 2 ? 1.0f : 0.0f);
    }
    addQuad(corners, flat);
}

void Chunk::addQuad(const std::array<D3DTLVERTEX, 4>& corners, const D3DTLVERTEX* flat) {
    const D3DTLVERTEX* made[4];
    for (size_t i = 0; i < 4; ++i) made[i] = &made_.emplace_back(corners[i]);
    addTriangle({made[0], made[1], made[2]}, flat);
    addTriangle({made[0], made[2], made[3]}, flat);
}

bool inGuard(const D3DTLVERTEX& v) {
    return std::fabs(v.sx) <= rasterGuard && std::fabs(v.sy) <= rasterGuard;
}

bool finite(const D3DTLVERTEX& v, bool textured) {
    const float sum = v.sx * 0 + v.sy * 0 + v.sz * 0;
    return (textured ? sum + v.rhw * 0 + v.tu * 0 + v.tv * 0 : sum) == 0;
}

void Chunk::addTriangle(const Corners& corners, const D3DTLVERTEX* flat) {
    const bool textured = state_->filter != RasterFilter::none;
    for (const D3DTLVERTEX* corner : corners)
        if (!finite(*corner, textured)) return;
    if (inGuard(*corners[0]) && inGuard(*corners[1]) && inGuard(*corners[2]))
        place(corners, flat);
    else
        addClipped(corners, flat);
}

uint32_t mixColours(uint32_t a, uint32_t b, double t) {
    uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const double from = (a >> shift) & 0xFF, to = (b >> shift) & 0xFF;
        mixed |= static_cast<uint32_t>(from + (to - from) * t + 0.5) << shift;
    }
    return mixed;
}

D3DTLVERTEX mix(const D3DTLVERTEX& a, const D3DTLVERTEX& b, double t) {
    auto between = [t](double from, double to) { return from + (to - from) * t; };
    const double rhw = between(a.rhw, b.rhw);
    auto texture = [&](double from, double to) {
        return rhw == 0 ? from : between(from * a.rhw, to * b.rhw) / rhw;
    };
    return {static_cast<float>(between(a.sx, b.sx)), static_cast<float>(between(a.sy, b.sy)),
            static_cast<float>(between(a.sz, b.sz)), static_cast<float>(rhw),
            mixColours(a.color, b.color, t),         mixColours(a.specular, b.specular, t),
            static_cast<float>(texture(a.tu, b.tu)), static_cast<float>(texture(a.tv, b.tv))};
}

// Cuts off what lies far outside the picture.
void Chunk::addClipped(const Corners& corners, const D3DTLVERTEX* flat) {
    std::vector<D3DTLVERTEX> polygon{*corners[0], *corners[1], *corners[2]}, rest;
    constexpr double guard = rasterGuard - 1;
    for (int side = 0; side < 4; ++side) {
        auto inside = [side](const D3DTLVERTEX& v) -> double {  // below 0: outside
            const double along = side < 2 ? v.sx : v.sy;
            return side & 1 ? guard - along : guard + along;
        };
        rest.clear();
        for (size_t i = 0; i < polygon.size(); ++i) {
            const D3DTLVERTEX &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
            const double atA = inside(a), atB = inside(b);
            if (atA >= 0) rest.push_back(a);
            if ((atA >= 0) != (atB >= 0)) {
                rest.push_back(mix(a, b, atA / (atA - atB)));
                // Rounding must not lead outside again.
                float& along = side < 2 ? rest.back().sx : rest.back().sy;
                along = static_cast<float>(side & 1 ? guard : -guard);
            }
        }
        polygon.swap(rest);
    }
    if (polygon.size() < 3) return;
    std::vector<const D3DTLVERTEX*> made;
    for (const D3DTLVERTEX& v : polygon) made.push_back(&made_.emplace_back(v));
    for (size_t i = 2; i < made.size(); ++i) place({made[0], made[i - 1], made[i]}, flat);
}

void Chunk::place(const Corners& corners, const D3DTLVERTEX* flat) {
    auto snap = [](float value) { return _mm_cvtss_si32(_mm_set_ss(value * rasterSubpixels)); };
    const int x0 = snap(corners[0]->sx), x1 = snap(corners[1]->sx), x2 = snap(corners[2]->sx);
    const int y0 = snap(corners[0]->sy), y1 = snap(corners[1]->sy), y2 = snap(corners[2]->sy);
    // The first and last pixel whose middle may lie inside.
    constexpr int half = rasterSubpixels / 2;
    const RasterTarget& target = list_->target;
    const int left = std::max((std::min({x0, x1, x2}) + half - 1) >> 4, target.left);
    const int right = std::min((std::max({x0, x1, x2}) - half) >> 4, target.right - 1);
    const int top = std::max((std::min({y0, y1, y2}) + half - 1) >> 4, target.top);
    const int bottom = std::min((std::max({y0, y1, y2}) - half) >> 4, target.bottom - 1);
    if (left > right || top > bottom) return;
    triangles_.push_back({{corners[0], corners[1], corners[2]}, flat, state_});
    tiles_.push_back({static_cast<uint8_t>(left / rasterTileSize),
                      static_cast<uint8_t>(top / rasterTileSize),
                      static_cast<uint8_t>(right / rasterTileSize),
                      static_cast<uint8_t>(bottom / rasterTileSize)});
}

// ---- Lists on their way ----

// Hands out the pieces of one list. The list's number is kept beside the count, so that a thread
// that looks at a place in the queue which was filled anew meanwhile gets nothing.
class Pieces {
public:
    void offer(uint32_t list, uint32_t count) {
        state_.store(static_cast<uint64_t>(list) << 32 | count, std::memory_order_release);
    }
    // The number of a piece, counted down from count - 1, or -1.
    int take(uint32_t list) {
        uint64_t state = state_.load(std::memory_order_acquire);
        while (state >> 32 == list && static_cast<uint32_t>(state) > 0)
            if (state_.compare_exchange_weak(state, state - 1, std::memory_order_acq_rel))
                return static_cast<int>(static_cast<uint32_t>(state)) - 1;
        return -1;
    }
    bool allTaken(uint32_t list) const {
        return state_.load(std::memory_order_acquire) == static_cast<uint64_t>(list) << 32;
    }

private:
    std::atomic<uint64_t> state_{0};
};

struct alignas(64) Batch {
    RasterList list;
    std::vector<ChunkStart> starts;
    std::vector<Chunk> chunks;  // only grows: the memory inside is used again
    int primitives = 0, chunkSize = 0;
    int tilesAcross = 0, tilesDown = 0;
    std::atomic<bool> sameTiles{false};  // as the list before, in the same picture
    alignas(64) Pieces toSort;
    std::atomic<uint32_t> unsorted{0};
    alignas(64) Pieces toDraw;
    std::atomic<uint32_t> undrawn{0};
};

void clearTile(const RasterList& list, int tileX, int tileY) {
    const RasterTarget& target = list.target;
    const RasterClear& clear = list.clear;
    for (const D3DRECT& rect : clear.rects) {
        const int left = std::max(rect.x1, tileX);
        const int right = std::min(rect.x2, tileX + rasterTileSize);
        const int bottom = std::min(rect.y2, tileY + rasterTileSize);
        for (int y = std::max(rect.y1, tileY); y < bottom && left < right; ++y) {
            const ptrdiff_t row = static_cast<ptrdiff_t>(y) * target.pitch;
            if (clear.clearColour)
                std::fill(target.colour + row + left, target.colour + row + right, clear.colour);
            if (clear.clearDepth && target.depth)
                std::fill(target.depth + row + left, target.depth + row + right, clear.depth);
        }
    }
}

// Waits for other threads: awake at first, and then leaving the processor to whoever needs it,
// which on a busy machine is the thread that is waited for.
class Wait {
public:
    void once() {
        if (++count_ < awake)
            _mm_pause();
        else
            std::this_thread::yield();
    }
    void restart() { count_ = 0; }
    bool isLong() const { return count_ > awake + 2000; }

private:
    static constexpr int awake = 1000;  // about 20 microseconds
    int count_ = 0;
};

class Rasteriser {
public:
    void draw(RasterList& list);
    void finish();
    void openScene();
    void closeScene() { --scenes_; }
    void setThreads(int threads);
    void useBaseLoops(bool on) {
        finish();
        drawTile_ = on || !__builtin_cpu_supports("avx2") ? rasterDrawTileSse2 : rasterDrawTileAvx2;
    }

private:
    void prepare(Batch& batch, RasterList& list);
    bool work();  // does one piece; false when there is none
    void sortPiece(Batch& batch, size_t chunk);
    void drawPiece(Batch& batch, int tile);
    void drawInTurn(Batch& batch, uint32_t number, int tile);
    void startWorkers();
    void stopWorkers();
    void runWorker();
    void release();

    std::array<Batch, queueLength> queue_;
    std::atomic<uint32_t> submitted_{0}, finished_{0};
    uint32_t released_ = 0;  // whose memory was given back
    // For each tile the list that comes next there.
    static constexpr size_t mostTiles = 1 << 14;
    std::array<std::atomic<uint32_t>, mostTiles> nextList_{};
    RasterTarget lastTarget_;
    RasterDrawTile drawTile_ =
        __builtin_cpu_supports("avx2") ? rasterDrawTileAvx2 : rasterDrawTileSse2;

    int threads_ = 0;
    std::vector<std::thread> workers_;
    std::atomic<int> scenes_{0};
    std::atomic<bool> stopping_{false};
    std::atomic<int> sleeping_{0};
    std::mutex mutex_;
    std::condition_variable wake_;
};

Rasteriser& rasteriser() {
    // Never destroyed: surfaces that are released while the program ends still wait for it.
    static Rasteriser& instance = *new Rasteriser;
    return instance;
}

void Rasteriser::prepare(Batch& batch, RasterList& list) {
    batch.list.commands.clear();
    batch.list.states.clear();
    batch.list.clear.rects.clear();
    std::swap(batch.list, list);
    const RasterTarget& target = batch.list.target;
    batch.tilesAcross = (target.right + rasterTileSize - 1) / rasterTileSize;
    batch.tilesDown = (target.bottom + rasterTileSize - 1) / rasterTileSize;

    batch.sameTiles = target.colour == lastTarget_.colour && target.depth == lastTarget_.depth &&
                      target.right == lastTarget_.right && target.bottom == lastTarget_.bottom;
    lastTarget_ = target;

    batch.primitives = 0;
    for (const RasterCommand& command : batch.list.commands) batch.primitives += command.count;
    batch.chunkSize = std::clamp(batch.primitives / chunksPerList, smallestChunk, largestChunk);
    batch.starts.clear();
    int room = 0;
    for (size_t i = 0; i < batch.list.commands.size(); ++i) {
        const int count = batch.list.commands[i].count;
        for (int element = 0; element < count;) {
            if (room == 0) {
                batch.starts.push_back({static_cast<int>(i), element});
                room = batch.chunkSize;
            }
            const int taken = std::min(room, count - element);
            element += taken;
            room -= taken;
        }
    }
    if (batch.chunks.size() < batch.starts.size()) batch.chunks.resize(batch.starts.size());
}

void Rasteriser::drawPiece(Batch& batch, int tile) {
    const int x = tile % batch.tilesAcross * rasterTileSize;
    const int y = tile / batch.tilesAcross * rasterTileSize;
    clearTile(batch.list, x, y);
    thread_local std::vector<const RasterTriangle*> triangles;
    triangles.clear();
    for (size_t i = 0; i < batch.starts.size(); ++i)
        batch.chunks[i].collect(static_cast<size_t>(tile), triangles);
    if (!triangles.empty()) drawTile_(batch.list.target, x, y, triangles);
}

void Rasteriser::sortPiece(Batch& batch, size_t chunk) {
    batch.chunks[chunk].sort(batch.list, batch.starts[chunk], batch.chunkSize, batch.tilesAcross,
                             batch.tilesDown);
}

bool Rasteriser::work() {
    const uint32_t oldest = finished_.load(std::memory_order_acquire);
    const uint32_t end = submitted_.load(std::memory_order_acquire);
    bool mayDraw = true;
    for (uint32_t number = oldest; static_cast<int32_t>(end - number) > 0; ++number) {
        Batch& batch = queue_[number % queueLength];
        if (const int piece = batch.toSort.take(number); piece >= 0) {
            sortPiece(batch, static_cast<size_t>(piece));
            if (batch.unsorted.fetch_sub(1, std::memory_order_acq_rel) == 1)
                batch.toDraw.offer(number, batch.undrawn.load(std::memory_order_relaxed));
            return true;
        }
        // Sorting runs ahead. Drawing goes on to the next list when all tiles of this one are in
        // work, provided that their places are the same.
        if (!mayDraw) continue;
        if (const int tile = batch.toDraw.take(number); tile >= 0) {
            drawInTurn(batch, number, tile);
            return true;
        }
        mayDraw = batch.toDraw.allTaken(number) && number + 1 != end &&
                  queue_[(number + 1) % queueLength].sameTiles.load(std::memory_order_relaxed);
    }
    return false;
}

void Rasteriser::drawInTurn(Batch& batch, uint32_t number, int tile) {
    std::atomic<uint32_t>& next = nextList_[static_cast<size_t>(tile)];
    for (Wait wait; finished_.load(std::memory_order_acquire) != number &&
                    next.load(std::memory_order_acquire) != number;)
        wait.once();
    drawPiece(batch, tile);
    // In this order lists are finished one after the other.
    if (batch.undrawn.fetch_sub(1, std::memory_order_acq_rel) == 1)
        finished_.store(number + 1, std::memory_order_release);
    next.store(number + 1, std::memory_order_release);
}

void Rasteriser::draw(RasterList& list) {
    const uint32_t number = submitted_.load(std::memory_order_relaxed);
    for (Wait wait; number - finished_.load(std::memory_order_acquire) == queueLength;)
        if (!work()) wait.once();
    release();

    Batch& batch = queue_[number % queueLength];
    prepare(batch, list);
    const uint32_t tiles = static_cast<uint32_t>(batch.tilesAcross * batch.tilesDown);
    const uint32_t chunks = static_cast<uint32_t>(batch.starts.size());
    // Handing over a few primitives takes longer than drawing them.
    const bool small = batch.primitives <= smallList && batch.list.clear.rects.empty();
    if (tiles == 0 || (small && finished_ == number)) {
        for (size_t i = 0; i < chunks; ++i) sortPiece(batch, i);
        for (uint32_t tile = 0; tile < tiles; ++tile) drawPiece(batch, static_cast<int>(tile));
        batch.list.memory.reset();
        return;
    }

    batch.unsorted.store(chunks, std::memory_order_relaxed);
    batch.undrawn.store(tiles, std::memory_order_relaxed);
    if (chunks == 0)
        batch.toDraw.offer(number, tiles);
    else
        batch.toSort.offer(number, chunks);
    submitted_.store(number + 1, std::memory_order_seq_cst);
    startWorkers();
    if (sleeping_.load(std::memory_order_seq_cst) > 0) {
        const std::lock_guard lock(mutex_);
        wake_.notify_all();
    }
}

void Rasteriser::finish() {
    const uint32_t all = submitted_.load(std::memory_order_relaxed);
    for (Wait wait; finished_.load(std::memory_order_acquire) != all;)
        if (work())
            wait.restart();
        else
            wait.once();
    release();
}

// Gives back the memory of finished lists. It is the caller's, not the workers'.
void Rasteriser::release() {
    for (const uint32_t end = finished_.load(std::memory_order_acquire); released_ != end;
         ++released_)
        queue_[released_ % queueLength].list.memory.reset();
}

void Rasteriser::openScene() {
    ++scenes_;
    startWorkers();
    const std::lock_guard lock(mutex_);
    wake_.notify_all();
}

void Rasteriser::setThreads(int threads) {
    if (threads == threads_) return;
    finish();
    stopWorkers();
    threads_ = threads;
}

void Rasteriser::startWorkers() {
    if (!workers_.empty()) return;
    const int processors = static_cast<int>(std::thread::hardware_concurrency());
    const int wanted = threads_ > 0 ? threads_ : std::clamp(processors, 1, 8);
    // Signals are the main thread's business; a new thread takes on what is blocked now.
    sigset_t all, before;
    sigfillset(&all);
    for (const int fatal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) sigdelset(&all, fatal);
    pthread_sigmask(SIG_BLOCK, &all, &before);
    // The caller is one of them.
    for (int i = 1; i < wanted; ++i) workers_.emplace_back([this] { runWorker(); });
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

void Rasteriser::stopWorkers() {
    {
        const std::lock_guard lock(mutex_);
        stopping_ = true;
        wake_.notify_all();
    }
    for (std::thread& worker : workers_) worker.join();
    workers_.clear();
    stopping_ = false;
}

void Rasteriser::runWorker() {
    Wait wait;
    while (!stopping_) {
        if (work()) {
            wait.restart();
            continue;
        }
        if ((scenes_ > 0 || finished_ != submitted_) && !wait.isLong()) {
            wait.once();
            continue;
        }
        std::unique_lock lock(mutex_);
        ++sleeping_;
        if (!stopping_ && finished_ == submitted_) wake_.wait(lock);
        --sleeping_;
        wait.restart();
    }
}

}  // namespace

namespace {
bool resting = false;
}

void rasterSetResting(bool on) { resting = on; }
bool rasterIsResting() { return resting; }
void rasterDraw(RasterList& list) {
    if (resting)
        list = {};
    else
        rasteriser().draw(list);
}
void rasterFinish() { rasteriser().finish(); }
void rasterOpenScene() {
    if (!resting) rasteriser().openScene();
}
void rasterCloseScene() {
    if (!resting) rasteriser().closeScene();
}
void rasterSetThreads(int threads) { rasteriser().setThreads(threads); }
void rasterUseBaseLoops(bool on) { rasteriser().useBaseLoops(on); }
