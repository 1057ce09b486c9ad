// The body of rasterDrawTile, included once for each instruction set behind its own lanes:
//
//   F4, F8  4 and 8 floats          D4  4 doubles
//   I8      8 integers; as a mask, all bits of a lane are equal
//   W8      8 pixels of 4 channels of 16 bits: blue, green, red, alpha
//
// A channel's full value is 32640, 128 times that of a byte. This leaves room at the top for what
// rounding adds along a row.

constexpr float channelScale = 128.0f;
constexpr float factorScale = 32752.0f / 255.0f;  // of a channel that multiplies another

// Thresholds of the 4 x 4 pattern as parts of a step of the picture's colours. They lie between 0
// and 1, so that a colour that is read from the picture and written back stays as it is. The last
// row is for drawing without a pattern.
struct DitherTable {
    alignas(64) uint16_t rows[5][12][4];
};

constexpr DitherTable makeDitherTable() {
    constexpr int pattern[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    DitherTable table{};
    for (int y = 0; y < 5; ++y)
        for (int x = 0; x < 12; ++x) {
            const int sixteenths = y < 4 ? pattern[y][x & 3] * 2 + 1 : 16;
            table.rows[y][x][0] = static_cast<uint16_t>(sixteenths * 1057 / 32);
            table.rows[y][x][1] = static_cast<uint16_t>(sixteenths * 520 / 32);
            table.rows[y][x][2] = static_cast<uint16_t>(sixteenths * 1057 / 32);
        }
    return table;
}

constexpr DitherTable ditherTable = makeDitherTable();

// A triangle made ready for one tile. Places count from the tile's first pixel.
struct Plan {
    int edge[3], edgeX[3], edgeY[3];  // inside is where none is negative
    int x, groups, top, bottom;
    // Values at the tile's first pixel and their steps: depth, reciprocal w, u and v over w.
    F4 place, placeX, placeY;
    F4 colour, colourX, colourY;        // blue, green, red, alpha
    F4 specular, specularX, specularY;  // blue, green, red, fog
    bool addSpecular, fog;
    bool overlay;  // of the head-up display: passes over everything
};

struct Corner {
    int x, y;  // in sixteenths
};

// The standard library's are left alone here: an instance of theirs made for this instruction set
// could find its way into code that runs without it.
inline int least(int a, int b) { return a < b ? a : b; }
inline int least(int a, int b, int c) { return least(least(a, b), c); }
inline int greatest(int a, int b) { return a > b ? a : b; }
inline int greatest(int a, int b, int c) { return greatest(greatest(a, b), c); }

inline Corner snap(const D3DTLVERTEX& v) {
    return {roundToInt(v.sx * rasterSubpixels), roundToInt(v.sy * rasterSubpixels)};
}

inline int clampEdge(int64_t value) {
    // No step within a tile is as large, so a value beyond keeps its sign all over the tile.
    constexpr int64_t limit = 1 << 30;
    return static_cast<int>(value < -limit ? -limit : value > limit ? limit : value);
}

// How a value changes along x and y, from its differences along two sides.
struct Slopes {
    double x1, y1, x2, y2;  // the sides, times the factor that makes slopes of differences
    bool sliver;
    double originX, originY;  // from the first corner to the middle of the tile's first pixel

    void apply(D4 a, D4 b, D4 c, F4& base, F4& stepX, F4& stepY) const {
        const D4 first = b - a, second = c - a;
        D4 slopeX, slopeY;
        if (sliver) {
            slopeX = first * D4(x1) + second * D4(x2);
            slopeY = first * D4(y1) + second * D4(y2);
        } else {
            slopeX = first * D4(y2) - second * D4(y1);
            slopeY = second * D4(x1) - first * D4(x2);
        }
        base = toFloats(a + slopeX * D4(originX) + slopeY * D4(originY));
        stepX = toFloats(slopeX);
        stepY = toFloats(slopeY);
    }
};

inline Slopes makeSlopes(const Corner p[3], int64_t area, int tileX, int tileY) {
    constexpr double pixel = 1.0 / rasterSubpixels;
    Slopes s;
    s.originX = tileX + 0.5 - p[0].x * pixel;
    s.originY = tileY + 0.5 - p[0].y * pixel;
    const double x1 = (p[1].x - p[0].x) * pixel, y1 = (p[1].y - p[0].y) * pixel;
    const double x2 = (p[2].x - p[0].x) * pixel, y2 = (p[2].y - p[0].y) * pixel;
    const double twiceArea = static_cast<double>(area) * (pixel * pixel);
    const double x3 = x2 - x1, y3 = y2 - y1;
    const double length1 = x1 * x1 + y1 * y1, length2 = x2 * x2 + y2 * y2;
    const double length3 = x3 * x3 + y3 * y3;
    const double longer = length1 > length2 ? length1 : length2;
    const double longest = longer > length3 ? longer : length3;
    s.sliver = twiceArea * twiceArea < longest * (0.25 * 0.25);
    if (!s.sliver) {
        const double scale = 1.0 / twiceArea;
        s.x1 = x1 * scale, s.y1 = y1 * scale, s.x2 = x2 * scale, s.y2 = y2 * scale;
        return s;
    }
    // Across a triangle that is much thinner than a pixel slopes would be wild: it changes only
    // along its longest side.
    s.x1 = s.y1 = s.x2 = s.y2 = 0;
    const double scale = 1.0 / longest;
    if (longest == length1) {
        s.x1 = x1 * scale, s.y1 = y1 * scale;
    } else if (longest == length2) {
        s.x2 = x2 * scale, s.y2 = y2 * scale;
    } else {
        s.x1 = -x3 * scale, s.y1 = -y3 * scale;
        s.x2 = x3 * scale, s.y2 = y3 * scale;
    }
    return s;
}

// The groups of pixels that the triangle may cover in the tile, and its edges there. False when it
// covers none.
inline bool placeInTile(Plan& plan, const Corner p[3], const RasterTarget& target, int tileX,
                        int tileY) {
    // The pixels whose middle can lie inside.
    constexpr int half = rasterSubpixels / 2;
    const int left = greatest((least(p[0].x, p[1].x, p[2].x) + half - 1) >> 4, tileX) - tileX;
    const int right =
        least((greatest(p[0].x, p[1].x, p[2].x) - half) >> 4, tileX + rasterTileSize - 1) - tileX;
    plan.top = greatest((least(p[0].y, p[1].y, p[2].y) + half - 1) >> 4, tileY, target.top) - tileY;
    plan.bottom = least((greatest(p[0].y, p[1].y, p[2].y) - half) >> 4, tileY + rasterTileSize - 1,
                        target.bottom - 1) -
                  tileY;
    if (right < left || plan.bottom < plan.top) return false;
    plan.groups = (right - left + 8) >> 3;
    // The last group ends within the tile: the pixels beyond it may be in other hands.
    plan.x = least(left, rasterTileSize - 8 * plan.groups);

    for (int i = 0; i < 3; ++i) {
        const Corner a = p[i], b = p[i == 2 ? 0 : i + 1];
        const int dx = b.x - a.x, dy = b.y - a.y;
        // A pixel's middle on an edge belongs to the triangle on whose top or left the edge lies.
        const bool owned = dy < 0 || (dy == 0 && dx > 0);
        const int64_t start = static_cast<int64_t>(dx) * (half - a.y) -
                              static_cast<int64_t>(dy) * (half - a.x) - (owned ? 0 : 1);
        plan.edgeX[i] = -dy;
        plan.edgeY[i] = dx;
        plan.edge[i] = clampEdge((start >> 4) + static_cast<int64_t>(dx) * tileY -
                                 static_cast<int64_t>(dy) * tileX);
    }
    return true;
}

inline bool makePlan(Plan& plan, const RasterTriangle& triangle, const RasterTarget& target,
                     int tileX, int tileY) {
    const D3DTLVERTEX* v[3] = {triangle.corners[0], triangle.corners[1], triangle.corners[2]};
    Corner p[3] = {snap(*v[0]), snap(*v[1]), snap(*v[2])};
    int64_t area = static_cast<int64_t>(p[1].x - p[0].x) * (p[2].y - p[0].y) -
                   static_cast<int64_t>(p[2].x - p[0].x) * (p[1].y - p[0].y);
    if (area < 0) {
        v[1] = triangle.corners[2], v[2] = triangle.corners[1];
        const Corner other = p[1];
        p[1] = p[2], p[2] = other;
        area = -area;
    }
    if (area == 0 || !placeInTile(plan, p, target, tileX, tileY)) return false;

    const RasterState& state = *triangle.state;
    const Slopes slopes = makeSlopes(p, area, tileX, tileY);
    const double width = state.texture.width * 128.0, height = state.texture.height * 128.0;
    auto place = [&](const D3DTLVERTEX& c) {
        const double weight = state.perspective ? c.rhw : 1.0;
        return D4(c.sz, weight, c.tu * weight * width, c.tv * weight * height);
    };
    slopes.apply(place(*v[0]), place(*v[1]), place(*v[2]), plan.place, plan.placeX, plan.placeY);

    const bool textured = state.filter != RasterFilter::none;
    const D4 scale = textured ? D4(factorScale) : D4(channelScale);
    const D4 fixedAlpha = textured && state.textureAlphaOnly ? D4(0, 0, 0, 255) : D4(0);
    auto colour = [&](const D3DTLVERTEX& c) { return max(bytes(c.color), fixedAlpha) * scale; };
    if (state.flat) {
        plan.colour = toFloats(colour(*triangle.flat));
        plan.colourX = plan.colourY = F4(0);
    } else {
        slopes.apply(colour(*v[0]), colour(*v[1]), colour(*v[2]), plan.colour, plan.colourX,
                     plan.colourY);
    }

    plan.overlay = v[0]->sz == 0 && v[1]->sz == 0 && v[2]->sz == 0;
    const uint32_t any = v[0]->specular | v[1]->specular | v[2]->specular;
    const uint32_t all = v[0]->specular & v[1]->specular & v[2]->specular;
    plan.addSpecular = (any & 0xFFFFFF) != 0;
    plan.fog = state.fog && (all >> 24) != 255;
    if (plan.addSpecular || plan.fog) {
        const D4 scales(channelScale, channelScale, channelScale, factorScale);
        auto specular = [&](const D3DTLVERTEX& c) {
            const uint32_t light = state.flat ? triangle.flat->specular : c.specular;
            return bytes((light & 0xFFFFFF) | (c.specular & 0xFF000000)) * scales;
        };
        slopes.apply(specular(*v[0]), specular(*v[1]), specular(*v[2]), plan.specular,
                     plan.specularX, plan.specularY);
    }
    return true;
}

// The two that follow stand in the innermost loop, where a call costs more than their work.
#define IN_THE_LOOP [[gnu::always_inline]] inline

// The values of eight pixels of a row, of which the first is `x`.
IN_THE_LOOP W8 channels(F4 row, F4 stepX, W8 laneSteps, int x) {
    return max0(broadcast(row + stepX * F4(static_cast<float>(x))) + laneSteps);
}

IN_THE_LOOP W8 sample(const RasterTexture& texture, I8 u, I8 v) {
    const I8 column = (u >> 7) & I8(texture.width - 1), row = (v >> 7) & I8(texture.height - 1);
    const Indices index(multiplyAdd(row, texture.stride, column));
    const W8 across = pairWeights(u & I8(127));
    const W8 upper = weightPairs(loadPairs(texture.texels, index), across);
    const W8 lower = weightPairs(loadPairs(texture.texels + texture.stride, index), across);
    return upper + multiply(lower - upper, spread((v & I8(127)) << 8)) + W8(16384);
}

template <bool textured, bool blended>
void drawRows(const Plan& plan, const RasterState& state, const RasterTarget& target, int tileX,
              int tileY) {
    const int clipLeft = target.left - tileX, clipRight = target.right - tileX;
    const bool clipped = clipLeft > 0 || clipRight < rasterTileSize;
    const W8 colourLanes = laneSteps(plan.colourX);
    const W8 specularLanes = plan.addSpecular || plan.fog ? laneSteps(plan.specularX) : W8(0);
    const F4Values stepX(plan.placeX);
    const F8 half(state.filter == RasterFilter::linear ? 64.0f : 0.0f);
    const I8 fraction(state.filter == RasterFilter::linear ? -1 : ~127);
    const RasterTexture texture = state.texture;
    const bool testDepth = state.depthTest && target.depth && !plan.overlay;
    const bool writeDepth = state.depthWrite && target.depth;
    const bool alphaTest = state.alphaTest, lit = plan.addSpecular || plan.fog;

    auto edgeAtTop = [&plan](int i) {
        return I8(plan.edge[i] + plan.edgeX[i] * plan.x + plan.edgeY[i] * plan.top) +
               laneMultiples(plan.edgeX[i]);
    };
    I8 row0 = edgeAtTop(0), row1 = edgeAtTop(1), row2 = edgeAtTop(2);
    const I8 step0(plan.edgeX[0] * 8), step1(plan.edgeX[1] * 8), step2(plan.edgeX[2] * 8);
    const I8 down0(plan.edgeY[0]), down1(plan.edgeY[1]), down2(plan.edgeY[2]);
    const F8 firstAcross = laneNumbers() + F8(static_cast<float>(plan.x));
    const int end = plan.x + 8 * plan.groups;
    ptrdiff_t offset = static_cast<ptrdiff_t>(tileY + plan.top) * target.pitch + tileX;

    for (int y = plan.top; y <= plan.bottom; ++y, offset += target.pitch) {
        const F4 down(static_cast<float>(y));
        const F4Values place(plan.place + plan.placeY * down);
        const F4 colourRow = plan.colour + plan.colourY * down;
        const auto* thresholds = ditherTable.rows[state.dither ? (tileY + y) & 3 : 4];
        I8 edge0 = row0, edge1 = row1, edge2 = row2;
        row0 = row0 + down0, row1 = row1 + down1, row2 = row2 + down2;
        F8 across = firstAcross;
        for (int x = plan.x; x < end; x += 8, across = across + F8(8.0f)) {
            I8 covered = notNegative(edge0 | edge1 | edge2);
            edge0 = edge0 + step0, edge1 = edge1 + step1, edge2 = edge2 + step2;
            if (clipped) covered = covered & lanesBetween(clipLeft - x, clipRight - x);
            if (!any(covered)) continue;

            const F8 depth = F8(place[0]) + F8(stepX[0]) * across;
            float* const depths = target.depth + offset + x;
            if (testDepth) {
                covered = covered & lessEqual(depth, F8::load(depths));
                if (!any(covered)) continue;
            }

            W8 pixels = channels(colourRow, plan.colourX, colourLanes, x);
            if constexpr (textured) {
                const F8 weight = F8(1.0f) / (F8(place[1]) + F8(stepX[1]) * across);
                const F8 u = (F8(place[2]) + F8(stepX[2]) * across) * weight - half;
                const F8 v = (F8(place[3]) + F8(stepX[3]) * across) * weight - half;
                pixels = multiply(
                    pixels, sample(texture, roundToInts(u) & fraction, roundToInts(v) & fraction));
            }
            if (alphaTest) {
                covered = covered & differs(alphas(pixels), state.alphaReference);
                if (!any(covered)) continue;
            }
            if (lit) {
                const W8 light = channels(plan.specular + plan.specularY * down, plan.specularX,
                                          specularLanes, x);
                if (plan.addSpecular)
                    pixels = atMost(addLimited(pixels, withoutAlpha(light)), 32640);
                if (plan.fog) {
                    const W8 fogColour = fromBytes(state.fogColour & 0xFFFFFF);
                    pixels = fogColour + multiply(pixels - fogColour, spreadAlpha(light, true));
                }
            }

            uint16_t* const colours = target.colour + offset + x;
            const P8 old = P8::load(colours);
            if constexpr (blended) {
                const W8 below = unpack(old);
                const W8 alpha = spreadAlpha(pixels, false);
                pixels = below + multiply(pixels - below, addLimited(alpha, alpha >> 8));
            }
            pack(pixels + (pixels >> 8) + W8::load(thresholds[(tileX + x) & 3]))
                .storeWhere(covered, old, colours);
            if (writeDepth) depth.storeWhere(covered, depths);
        }
    }
}

// By whether there is a texture, and whether it blends.
constexpr decltype(&drawRows<true, true>) drawRowsOf[2][2] = {
    {drawRows<false, false>, drawRows<false, true>}, {drawRows<true, false>, drawRows<true, true>}};

inline void drawTile(const RasterTarget& target, int tileX, int tileY,
                     const RasterTriangle* const* triangles, int count) {
    // A tile's triangles lie scattered in memory, so they are called up in advance: the record
    // first, then the corners that it names.
    constexpr int recordAhead = 12, cornersAhead = 6;
    for (int i = 0; i < count; ++i) {
        if (i + recordAhead < count) __builtin_prefetch(triangles[i + recordAhead]);
        if (i + cornersAhead < count)
            for (const D3DTLVERTEX* corner : triangles[i + cornersAhead]->corners)
                __builtin_prefetch(corner);
        const RasterTriangle& triangle = *triangles[i];
        Plan plan;
        if (!makePlan(plan, triangle, target, tileX, tileY)) continue;
        const RasterState& state = *triangle.state;
        drawRowsOf[state.filter != RasterFilter::none][state.blend](plan, state, target, tileX,
                                                                    tileY);
    }
}
