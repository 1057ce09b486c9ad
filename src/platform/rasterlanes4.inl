// Four floats, which both instruction sets handle alike. Each includes this for itself, so that it
// is compiled with its own instructions.

struct F4 {
    __m128 v;
    F4() = default;
    F4(__m128 value) : v(value) {}
    explicit F4(float value) : v(_mm_set1_ps(value)) {}
};
inline F4 operator+(F4 a, F4 b) { return _mm_add_ps(a.v, b.v); }
inline F4 operator*(F4 a, F4 b) { return _mm_mul_ps(a.v, b.v); }

struct F4Values {
    alignas(16) float values[4];
    explicit F4Values(F4 a) { _mm_store_ps(values, a.v); }
    float operator[](int i) const { return values[i]; }
};

inline int roundToInt(float value) { return _mm_cvtss_si32(_mm_set_ss(value)); }
