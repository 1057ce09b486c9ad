#include "platform/rastertile.h"

#include <emmintrin.h>

namespace {

inline __m128i choose(__m128i mask, __m128i yes, __m128i no) {
    return _mm_or_si128(_mm_and_si128(mask, yes), _mm_andnot_si128(mask, no));
}

#include "platform/rasterlanes4.inl"

struct D4 {
    __m128d low, high;
    D4() = default;
    D4(__m128d first, __m128d second) : low(first), high(second) {}
    explicit D4(double value) : low(_mm_set1_pd(value)), high(low) {}
    D4(double a, double b, double c, double d) : low(_mm_setr_pd(a, b)), high(_mm_setr_pd(c, d)) {}
};
inline D4 operator+(D4 a, D4 b) { return {_mm_add_pd(a.low, b.low), _mm_add_pd(a.high, b.high)}; }
inline D4 operator-(D4 a, D4 b) { return {_mm_sub_pd(a.low, b.low), _mm_sub_pd(a.high, b.high)}; }
inline D4 operator*(D4 a, D4 b) { return {_mm_mul_pd(a.low, b.low), _mm_mul_pd(a.high, b.high)}; }
inline D4 max(D4 a, D4 b) { return {_mm_max_pd(a.low, b.low), _mm_max_pd(a.high, b.high)}; }
inline F4 toFloats(D4 a) { return _mm_movelh_ps(_mm_cvtpd_ps(a.low), _mm_cvtpd_ps(a.high)); }
inline D4 bytes(uint32_t colour) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i wide = _mm_unpacklo_epi16(
        _mm_unpacklo_epi8(_mm_cvtsi32_si128(static_cast<int>(colour)), zero), zero);
    return {_mm_cvtepi32_pd(wide), _mm_cvtepi32_pd(_mm_unpackhi_epi64(wide, wide))};
}

struct I8 {
    __m128i low, high;
    I8(__m128i first, __m128i second) : low(first), high(second) {}
    explicit I8(int value) : low(_mm_set1_epi32(value)), high(low) {}
};
inline I8 operator+(I8 a, I8 b) {
    return {_mm_add_epi32(a.low, b.low), _mm_add_epi32(a.high, b.high)};
}
inline I8 operator-(I8 a, I8 b) {
    return {_mm_sub_epi32(a.low, b.low), _mm_sub_epi32(a.high, b.high)};
}
inline I8 operator&(I8 a, I8 b) {
    return {_mm_and_si128(a.low, b.low), _mm_and_si128(a.high, b.high)};
}
inline I8 operator|(I8 a, I8 b) {
    return {_mm_or_si128(a.low, b.low), _mm_or_si128(a.high, b.high)};
}
inline I8 operator>>(I8 a, int bits) {
    return {_mm_srai_epi32(a.low, bits), _mm_srai_epi32(a.high, bits)};
}
inline I8 operator<<(I8 a, int bits) {
    return {_mm_slli_epi32(a.low, bits), _mm_slli_epi32(a.high, bits)};
}
inline I8 notNegative(I8 a) {
    const __m128i below = _mm_set1_epi32(-1);
    return {_mm_cmpgt_epi32(a.low, below), _mm_cmpgt_epi32(a.high, below)};
}
inline bool any(I8 mask) { return _mm_movemask_epi8(_mm_or_si128(mask.low, mask.high)) != 0; }
inline I8 laneMultiples(int step) {
    // Steps stay below 2^20, so that floats hold their multiples without a loss.
    const __m128 wide = _mm_set1_ps(static_cast<float>(step));
    return {_mm_cvtps_epi32(_mm_mul_ps(wide, _mm_setr_ps(0, 1, 2, 3))),
            _mm_cvtps_epi32(_mm_mul_ps(wide, _mm_setr_ps(4, 5, 6, 7)))};
}
inline I8 lanesBetween(int first, int end) {
    const __m128i low = _mm_setr_epi32(0, 1, 2, 3), high = _mm_setr_epi32(4, 5, 6, 7);
    const __m128i before = _mm_set1_epi32(first - 1), behind = _mm_set1_epi32(end);
    return {_mm_and_si128(_mm_cmpgt_epi32(low, before), _mm_cmpgt_epi32(behind, low)),
            _mm_and_si128(_mm_cmpgt_epi32(high, before), _mm_cmpgt_epi32(behind, high))};
}
// a * factor + b; all lie below 32768.
inline I8 multiplyAdd(I8 a, int factor, I8 b) {
    const __m128i factors = _mm_set1_epi32((factor << 16) | 1);
    const I8 both = (a << 16) | b;
    return {_mm_madd_epi16(both.low, factors), _mm_madd_epi16(both.high, factors)};
}
inline I8 differs(I8 a, int value) {
    const __m128i other = _mm_set1_epi32(value), all = _mm_set1_epi32(-1);
    return {_mm_xor_si128(_mm_cmpeq_epi32(a.low, other), all),
            _mm_xor_si128(_mm_cmpeq_epi32(a.high, other), all)};
}

struct F8 {
    __m128 low, high;
    F8(__m128 first, __m128 second) : low(first), high(second) {}
    explicit F8(float value) : low(_mm_set1_ps(value)), high(low) {}
    static F8 load(const float* from) { return {_mm_loadu_ps(from), _mm_loadu_ps(from + 4)}; }
    void storeWhere(I8 mask, float* to) const {
        auto* at = reinterpret_cast<__m128i*>(to);
        const __m128i first = _mm_loadu_si128(at), second = _mm_loadu_si128(at + 1);
        _mm_storeu_si128(at, choose(mask.low, _mm_castps_si128(low), first));
        _mm_storeu_si128(at + 1, choose(mask.high, _mm_castps_si128(high), second));
    }
};
inline F8 operator+(F8 a, F8 b) { return {_mm_add_ps(a.low, b.low), _mm_add_ps(a.high, b.high)}; }
inline F8 operator-(F8 a, F8 b) { return {_mm_sub_ps(a.low, b.low), _mm_sub_ps(a.high, b.high)}; }
inline F8 operator*(F8 a, F8 b) { return {_mm_mul_ps(a.low, b.low), _mm_mul_ps(a.high, b.high)}; }
inline F8 operator/(F8 a, F8 b) { return {_mm_div_ps(a.low, b.low), _mm_div_ps(a.high, b.high)}; }
inline F8 laneNumbers() { return {_mm_setr_ps(0, 1, 2, 3), _mm_setr_ps(4, 5, 6, 7)}; }
inline I8 roundToInts(F8 a) { return {_mm_cvtps_epi32(a.low), _mm_cvtps_epi32(a.high)}; }
inline I8 lessEqual(F8 a, F8 b) {
    return {_mm_castps_si128(_mm_cmple_ps(a.low, b.low)),
            _mm_castps_si128(_mm_cmple_ps(a.high, b.high))};
}

struct P8 {  // pixels of the picture
    __m128i v;
    static P8 load(const uint16_t* from) {
        return {_mm_loadu_si128(reinterpret_cast<const __m128i*>(from))};
    }
    void storeWhere(I8 mask, P8 old, uint16_t* to) const {
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to),
                         choose(_mm_packs_epi32(mask.low, mask.high), v, old.v));
    }
};

struct W8 {
    __m128i v[4];  // two pixels each
    W8(__m128i a, __m128i b, __m128i c, __m128i d) : v{a, b, c, d} {}
    explicit W8(__m128i a) : v{a, a, a, a} {}
    explicit W8(int value) : W8(_mm_set1_epi16(static_cast<short>(value))) {}
    static W8 load(const uint16_t* from) {
        const auto* at = reinterpret_cast<const __m128i*>(from);
        return {_mm_loadu_si128(at), _mm_loadu_si128(at + 1), _mm_loadu_si128(at + 2),
                _mm_loadu_si128(at + 3)};
    }
};
template <class Operation>
inline W8 each(W8 a, Operation operation) {
    return {operation(a.v[0]), operation(a.v[1]), operation(a.v[2]), operation(a.v[3])};
}
template <class Operation>
inline W8 each(W8 a, W8 b, Operation operation) {
    return {operation(a.v[0], b.v[0]), operation(a.v[1], b.v[1]), operation(a.v[2], b.v[2]),
            operation(a.v[3], b.v[3])};
}
inline W8 operator+(W8 a, W8 b) {
    return each(a, b, [](__m128i x, __m128i y) { return _mm_add_epi16(x, y); });
}
inline W8 operator-(W8 a, W8 b) {
    return each(a, b, [](__m128i x, __m128i y) { return _mm_sub_epi16(x, y); });
}
inline W8 operator>>(W8 a, int bits) {
    return each(a, [bits](__m128i x) { return _mm_srli_epi16(x, bits); });
}
inline W8 max0(W8 a) {
    return each(a, [](__m128i x) { return _mm_max_epi16(x, _mm_setzero_si128()); });
}
inline W8 addLimited(W8 a, W8 b) {
    return each(a, b, [](__m128i x, __m128i y) { return _mm_adds_epi16(x, y); });
}
inline W8 atMost(W8 a, int value) {
    const __m128i limit = _mm_set1_epi16(static_cast<short>(value));
    return each(a, [limit](__m128i x) { return _mm_min_epi16(x, limit); });
}
// The product of two parts of 32768, rounded.
inline W8 multiply(W8 a, W8 b) {
    return each(a, b, [](__m128i x, __m128i y) {
        const __m128i low = _mm_srli_epi16(_mm_mullo_epi16(x, y), 14);
        const __m128i rounded = _mm_srli_epi16(_mm_add_epi16(low, _mm_set1_epi16(1)), 1);
        return _mm_add_epi16(_mm_slli_epi16(_mm_mulhi_epi16(x, y), 1), rounded);
    });
}

inline __m128i repeatPixel(uint64_t channels) {
    return _mm_set1_epi64x(static_cast<long long>(channels));
}
inline W8 fromBytes(uint32_t colour) {
    const __m128i wide =
        _mm_unpacklo_epi8(_mm_cvtsi32_si128(static_cast<int>(colour)), _mm_setzero_si128());
    return W8(_mm_slli_epi16(_mm_unpacklo_epi64(wide, wide), 7));
}
// The low 16 bits of each channel as an integer, in two pixels.
inline __m128i repeatRounded(F4 a) {
    const __m128i whole = _mm_cvtps_epi32(a.v);
    const __m128i narrow = _mm_srai_epi32(_mm_slli_epi32(whole, 16), 16);
    return _mm_packs_epi32(narrow, narrow);
}
inline W8 broadcast(F4 a) { return W8(repeatRounded(a)); }
inline W8 laneSteps(F4 step) {
    const __m128i pixels = repeatRounded(step);
    const __m128i lanes = _mm_setr_epi16(0, 0, 0, 0, 1, 1, 1, 1), two = _mm_set1_epi16(2);
    W8 result(_mm_mullo_epi16(pixels, lanes));
    const __m128i twice = _mm_mullo_epi16(pixels, two);
    for (int i = 1; i < 4; ++i) result.v[i] = _mm_add_epi16(result.v[i - 1], twice);
    return result;
}

inline W8 spread(I8 a) {  // the low 16 bits of each lane into all channels of its pixel
    const I8 twice = (a << 16) | I8(_mm_srli_epi32(_mm_slli_epi32(a.low, 16), 16),
                                    _mm_srli_epi32(_mm_slli_epi32(a.high, 16), 16));
    return {_mm_unpacklo_epi32(twice.low, twice.low), _mm_unpackhi_epi32(twice.low, twice.low),
            _mm_unpacklo_epi32(twice.high, twice.high), _mm_unpackhi_epi32(twice.high, twice.high)};
}
inline W8 spreadAlpha(W8 a, bool keepAlpha) {
    const __m128i full = repeatPixel(keepAlpha ? 0x7FFF000000000000 : 0);
    return each(a, [full](__m128i x) {
        return _mm_or_si128(_mm_shufflehi_epi16(_mm_shufflelo_epi16(x, 0xFF), 0xFF), full);
    });
}
inline W8 withoutAlpha(W8 a) {
    const __m128i mask = repeatPixel(0x0000FFFFFFFFFFFF);
    return each(a, [mask](__m128i x) { return _mm_and_si128(x, mask); });
}
inline I8 alphas(W8 a) {  // as bytes
    const W8 low = each(a, [](__m128i x) { return _mm_srli_epi64(x, 55); });
    auto join = [](__m128i x, __m128i y) {
        return _mm_castps_si128(_mm_shuffle_ps(_mm_castsi128_ps(x), _mm_castsi128_ps(y), 0x88));
    };
    return {join(low.v[0], low.v[1]), join(low.v[2], low.v[3])};
}

struct Indices {
    alignas(16) int values[8];
    explicit Indices(I8 a) {
        _mm_store_si128(reinterpret_cast<__m128i*>(values), a.low);
        _mm_store_si128(reinterpret_cast<__m128i*>(values) + 1, a.high);
    }
};

// Texels come as pairs of neighbours whose channels alternate; weights likewise.
inline W8 pairWeights(I8 fraction) { return spread((fraction << 8) + I8(128) - fraction); }
inline W8 loadPairs(const uint32_t* texels, const Indices& index) {
    auto load = [texels](int i) {
        const __m128i pair = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(texels + i));
        return _mm_unpacklo_epi8(pair, _mm_srli_si128(pair, 4));
    };
    auto two = [&](int i) {
        return _mm_unpacklo_epi64(load(index.values[i]), load(index.values[i + 1]));
    };
    return {two(0), two(2), two(4), two(6)};
}
inline W8 weightPairs(W8 texels, W8 weights) {
    return each(texels, weights, [](__m128i t, __m128i w) {
        const __m128i first = _mm_mullo_epi16(_mm_srai_epi16(_mm_slli_epi16(t, 8), 8),
                                              _mm_and_si128(w, _mm_set1_epi16(255)));
        return _mm_add_epi16(first, _mm_mullo_epi16(_mm_srai_epi16(t, 8), _mm_srli_epi16(w, 8)));
    });
}

inline W8 unpack(P8 pixels) {
    // Each channel moves to the top of its 16 bits and is then brought to its full value.
    const __m128i move = repeatPixel(0x0000'0001'0020'0800);
    const __m128i keep = repeatPixel(0x0000'F800'FC00'F800);
    const __m128i scale = repeatPixel(0x0000'839D'8187'839D);
    const __m128i zero = _mm_setzero_si128();
    const W8 wide =
        spread({_mm_unpacklo_epi16(pixels.v, zero), _mm_unpackhi_epi16(pixels.v, zero)});
    return each(wide, [=](__m128i x) {
        return _mm_mulhi_epu16(_mm_and_si128(_mm_mullo_epi16(x, move), keep), scale);
    });
}
inline P8 pack(W8 a) {
    const __m128i steps = repeatPixel(0x0000'003E'007E'003E);
    const __m128i places = repeatPixel(0x0000'0800'0020'0001);
    const W8 sums = each(a, [=](__m128i x) {
        const __m128i parts = _mm_madd_epi16(_mm_mulhi_epu16(x, steps), places);
        return _mm_or_si128(parts, _mm_srli_epi64(parts, 32));
    });
    auto join = [](__m128i x, __m128i y) {
        const __m128i four =
            _mm_castps_si128(_mm_shuffle_ps(_mm_castsi128_ps(x), _mm_castsi128_ps(y), 0x88));
        return _mm_srai_epi32(_mm_slli_epi32(four, 16), 16);  // packs_epi32 keeps signed values
    };
    return {_mm_packs_epi32(join(sums.v[0], sums.v[1]), join(sums.v[2], sums.v[3]))};
}

#include "platform/rastertile.inl"

}  // namespace

void rasterDrawTileSse2(const RasterTarget& target, int x, int y,
                        std::span<const RasterTriangle* const> triangles) {
    drawTile(target, x, y, triangles.data(), static_cast<int>(triangles.size()));
}
