#include "platform/rastertile.h"

#include <immintrin.h>

#if defined(__clang__)
#pragma clang attribute push(__attribute__((target("avx2"))), apply_to = function)
#else
#pragma GCC push_options
#pragma GCC target("avx2")
#endif

namespace {

#include "platform/rasterlanes4.inl"

struct D4 {
    __m256d v;
    D4() = default;
    D4(__m256d value) : v(value) {}
    explicit D4(double value) : v(_mm256_set1_pd(value)) {}
    D4(double a, double b, double c, double d) : v(_mm256_setr_pd(a, b, c, d)) {}
};
inline D4 operator+(D4 a, D4 b) { return _mm256_add_pd(a.v, b.v); }
inline D4 operator-(D4 a, D4 b) { return _mm256_sub_pd(a.v, b.v); }
inline D4 operator*(D4 a, D4 b) { return _mm256_mul_pd(a.v, b.v); }
inline D4 max(D4 a, D4 b) { return _mm256_max_pd(a.v, b.v); }
inline F4 toFloats(D4 a) { return _mm256_cvtpd_ps(a.v); }
inline D4 bytes(uint32_t colour) {
    return _mm256_cvtepi32_pd(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(static_cast<int>(colour))));
}

struct I8 {
    __m256i v;
    I8(__m256i value) : v(value) {}
    explicit I8(int value) : v(_mm256_set1_epi32(value)) {}
};
inline I8 operator+(I8 a, I8 b) { return _mm256_add_epi32(a.v, b.v); }
inline I8 operator-(I8 a, I8 b) { return _mm256_sub_epi32(a.v, b.v); }
inline I8 operator&(I8 a, I8 b) { return _mm256_and_si256(a.v, b.v); }
inline I8 operator|(I8 a, I8 b) { return _mm256_or_si256(a.v, b.v); }
inline I8 operator>>(I8 a, int bits) { return _mm256_srai_epi32(a.v, bits); }
inline I8 operator<<(I8 a, int bits) { return _mm256_slli_epi32(a.v, bits); }
inline I8 notNegative(I8 a) { return _mm256_cmpgt_epi32(a.v, _mm256_set1_epi32(-1)); }
inline bool any(I8 mask) { return _mm256_movemask_ps(_mm256_castsi256_ps(mask.v)) != 0; }
inline I8 laneMultiples(int step) {
    return _mm256_mullo_epi32(_mm256_set1_epi32(step), _mm256_setr_epi32(0, 1, 2, 3, 4, 5, 6, 7));
}
inline I8 lanesBetween(int first, int end) {
    const __m256i lanes = _mm256_setr_epi32(0, 1, 2, 3, 4, 5, 6, 7);
    return _mm256_and_si256(_mm256_cmpgt_epi32(lanes, _mm256_set1_epi32(first - 1)),
                            _mm256_cmpgt_epi32(_mm256_set1_epi32(end), lanes));
}
// a * factor + b; all lie below 32768.
inline I8 multiplyAdd(I8 a, int factor, I8 b) {
    return _mm256_madd_epi16(_mm256_or_si256(_mm256_slli_epi32(a.v, 16), b.v),
                             _mm256_set1_epi32((factor << 16) | 1));
}
inline I8 differs(I8 a, int value) {
    return _mm256_xor_si256(_mm256_cmpeq_epi32(a.v, _mm256_set1_epi32(value)),
                            _mm256_set1_epi32(-1));
}

struct F8 {
    __m256 v;
    F8(__m256 value) : v(value) {}
    explicit F8(float value) : v(_mm256_set1_ps(value)) {}
    static F8 load(const float* from) { return _mm256_loadu_ps(from); }
    void storeWhere(I8 mask, float* to) const {
        _mm256_storeu_ps(to, _mm256_blendv_ps(_mm256_loadu_ps(to), v, _mm256_castsi256_ps(mask.v)));
    }
};
inline F8 operator+(F8 a, F8 b) { return _mm256_add_ps(a.v, b.v); }
inline F8 operator-(F8 a, F8 b) { return _mm256_sub_ps(a.v, b.v); }
inline F8 operator*(F8 a, F8 b) { return _mm256_mul_ps(a.v, b.v); }
inline F8 operator/(F8 a, F8 b) { return _mm256_div_ps(a.v, b.v); }
inline F8 laneNumbers() { return _mm256_setr_ps(0, 1, 2, 3, 4, 5, 6, 7); }
inline I8 roundToInts(F8 a) { return _mm256_cvtps_epi32(a.v); }
inline I8 lessEqual(F8 a, F8 b) { return _mm256_castps_si256(_mm256_cmp_ps(a.v, b.v, _CMP_LE_OQ)); }

struct P8 {  // pixels of the picture
    __m128i v;
    static P8 load(const uint16_t* from) {
        return {_mm_loadu_si128(reinterpret_cast<const __m128i*>(from))};
    }
    void storeWhere(I8 mask, P8 old, uint16_t* to) const {
        const __m128i narrow =
            _mm_packs_epi32(_mm256_castsi256_si128(mask.v), _mm256_extracti128_si256(mask.v, 1));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to), _mm_blendv_epi8(old.v, v, narrow));
    }
};

struct W8 {
    __m256i low, high;  // pixels 0 to 3 and 4 to 7
    W8(__m256i first, __m256i second) : low(first), high(second) {}
    explicit W8(int value) : low(_mm256_set1_epi16(static_cast<short>(value))), high(low) {}
    static W8 load(const uint16_t* from) {
        const auto* at = reinterpret_cast<const __m256i*>(from);
        return {_mm256_loadu_si256(at), _mm256_loadu_si256(at + 1)};
    }
};
inline W8 operator+(W8 a, W8 b) {
    return {_mm256_add_epi16(a.low, b.low), _mm256_add_epi16(a.high, b.high)};
}
inline W8 operator-(W8 a, W8 b) {
    return {_mm256_sub_epi16(a.low, b.low), _mm256_sub_epi16(a.high, b.high)};
}
inline W8 operator>>(W8 a, int bits) {
    return {_mm256_srli_epi16(a.low, bits), _mm256_srli_epi16(a.high, bits)};
}
inline W8 max0(W8 a) {
    const __m256i zero = _mm256_setzero_si256();
    return {_mm256_max_epi16(a.low, zero), _mm256_max_epi16(a.high, zero)};
}
inline W8 addLimited(W8 a, W8 b) {
    return {_mm256_adds_epi16(a.low, b.low), _mm256_adds_epi16(a.high, b.high)};
}
inline W8 atMost(W8 a, int value) {
    const __m256i limit = _mm256_set1_epi16(static_cast<short>(value));
    return {_mm256_min_epi16(a.low, limit), _mm256_min_epi16(a.high, limit)};
}
// The product of two parts of 32768, rounded.
inline W8 multiply(W8 a, W8 b) {
    return {_mm256_mulhrs_epi16(a.low, b.low), _mm256_mulhrs_epi16(a.high, b.high)};
}

inline __m256i repeatPixel(uint64_t channels) {
    return _mm256_set1_epi64x(static_cast<long long>(channels));
}
inline W8 fromBytes(uint32_t colour) {
    const __m128i wide = _mm_cvtepu8_epi16(_mm_cvtsi32_si128(static_cast<int>(colour)));
    const __m256i pixel = _mm256_broadcastq_epi64(_mm_slli_epi16(wide, 7));
    return {pixel, pixel};
}
// The low 16 bits of each channel as an integer, in all pixels.
inline __m256i repeatRounded(F4 a) {
    const __m128i low = _mm_setr_epi8(0, 1, 4, 5, 8, 9, 12, 13, -1, -1, -1, -1, -1, -1, -1, -1);
    return _mm256_broadcastq_epi64(_mm_shuffle_epi8(_mm_cvtps_epi32(a.v), low));
}
inline W8 broadcast(F4 a) {
    const __m256i pixel = repeatRounded(a);
    return {pixel, pixel};
}
inline W8 laneSteps(F4 step) {
    const __m256i pixel = repeatRounded(step);
    const __m256i lanes = _mm256_setr_epi16(0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3);
    return {_mm256_mullo_epi16(pixel, lanes),
            _mm256_mullo_epi16(pixel, _mm256_add_epi16(lanes, _mm256_set1_epi16(4)))};
}

inline W8 spread(I8 a) {  // the low 16 bits of each lane into all channels of its pixel
    const __m256i repeat = _mm256_setr_epi8(0, 1, 0, 1, 0, 1, 0, 1, 8, 9, 8, 9, 8, 9, 8, 9,  //
                                            0, 1, 0, 1, 0, 1, 0, 1, 8, 9, 8, 9, 8, 9, 8, 9);
    return {_mm256_shuffle_epi8(_mm256_cvtepu32_epi64(_mm256_castsi256_si128(a.v)), repeat),
            _mm256_shuffle_epi8(_mm256_cvtepu32_epi64(_mm256_extracti128_si256(a.v, 1)), repeat)};
}
inline W8 spreadAlpha(W8 a, bool keepAlpha) {
    const __m256i repeat =
        _mm256_setr_epi8(6, 7, 6, 7, 6, 7, 6, 7, 14, 15, 14, 15, 14, 15, 14, 15,  //
                         6, 7, 6, 7, 6, 7, 6, 7, 14, 15, 14, 15, 14, 15, 14, 15);
    const __m256i full = repeatPixel(keepAlpha ? 0x7FFF000000000000 : 0);
    return {_mm256_or_si256(_mm256_shuffle_epi8(a.low, repeat), full),
            _mm256_or_si256(_mm256_shuffle_epi8(a.high, repeat), full)};
}
inline W8 withoutAlpha(W8 a) {
    const __m256i mask = repeatPixel(0x0000FFFFFFFFFFFF);
    return {_mm256_and_si256(a.low, mask), _mm256_and_si256(a.high, mask)};
}
inline I8 alphas(W8 a) {  // as bytes
    const __m256i low = _mm256_srli_epi64(a.low, 55), high = _mm256_srli_epi64(a.high, 55);
    const __m256 mixed =
        _mm256_shuffle_ps(_mm256_castsi256_ps(low), _mm256_castsi256_ps(high), 0x88);
    return _mm256_permute4x64_epi64(_mm256_castps_si256(mixed), 0xD8);
}

struct Indices {
    alignas(32) int values[8];
    explicit Indices(I8 a) { _mm256_store_si256(reinterpret_cast<__m256i*>(values), a.v); }
};

// Texels come as pairs of neighbours whose channels alternate; weights likewise.
inline W8 pairWeights(I8 fraction) { return spread((fraction << 8) + I8(128) - fraction); }
inline W8 loadPairs(const uint32_t* texels, const Indices& index) {
    const __m256i alternate =
        _mm256_setr_epi8(0, 4, 1, 5, 2, 6, 3, 7, 8, 12, 9, 13, 10, 14, 11, 15,  //
                         0, 4, 1, 5, 2, 6, 3, 7, 8, 12, 9, 13, 10, 14, 11, 15);
    // Single loads are faster here than the instruction that gathers.
    auto two = [&](int i) {
        const __m128i first =
            _mm_loadl_epi64(reinterpret_cast<const __m128i*>(texels + index.values[i]));
        return _mm_castps_si128(_mm_loadh_pi(
            _mm_castsi128_ps(first), reinterpret_cast<const __m64*>(texels + index.values[i + 1])));
    };
    return {_mm256_shuffle_epi8(_mm256_set_m128i(two(2), two(0)), alternate),
            _mm256_shuffle_epi8(_mm256_set_m128i(two(6), two(4)), alternate)};
}
inline W8 weightPairs(W8 texels, W8 weights) {
    return {_mm256_maddubs_epi16(weights.low, texels.low),
            _mm256_maddubs_epi16(weights.high, texels.high)};
}

inline W8 unpack(P8 pixels) {
    // Each channel moves to the top of its 16 bits and is then brought to its full value.
    const __m256i move = repeatPixel(0x0000'0001'0020'0800),
                  keep = repeatPixel(0x0000'F800'FC00'F800);
    const __m256i scale = repeatPixel(0x0000'839D'8187'839D);
    const W8 wide = spread(_mm256_cvtepu16_epi32(pixels.v));
    return {_mm256_mulhi_epu16(_mm256_and_si256(_mm256_mullo_epi16(wide.low, move), keep), scale),
            _mm256_mulhi_epu16(_mm256_and_si256(_mm256_mullo_epi16(wide.high, move), keep), scale)};
}
inline P8 pack(W8 a) {
    const __m256i steps = repeatPixel(0x0000'003E'007E'003E);
    const __m256i places = repeatPixel(0x0000'0800'0020'0001);
    const __m256i low = _mm256_madd_epi16(_mm256_mulhi_epu16(a.low, steps), places);
    const __m256i high = _mm256_madd_epi16(_mm256_mulhi_epu16(a.high, steps), places);
    const __m256i sums = _mm256_hadd_epi32(low, high);  // pixels 0 1 4 5 2 3 6 7
    const __m128i narrow =
        _mm_packus_epi32(_mm256_castsi256_si128(sums), _mm256_extracti128_si256(sums, 1));
    return {_mm_shuffle_epi32(narrow, _MM_SHUFFLE(3, 1, 2, 0))};
}

#include "platform/rastertile.inl"

}  // namespace

void rasterDrawTileAvx2(const RasterTarget& target, int x, int y,
                        std::span<const RasterTriangle* const> triangles) {
    drawTile(target, x, y, triangles.data(), static_cast<int>(triangles.size()));
}

#if defined(__clang__)
#pragma clang attribute pop
#else
#pragma GCC pop_options
#endif
