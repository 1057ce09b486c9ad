// Vectors that rounding may set apart.
#pragma once

#include "math/dvector.h"

#include <gtest/gtest.h>

inline void expectNear(const Vector& a, const Vector& b, float tolerance = 1e-5f) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(a[i], b[i], tolerance) << "axis " << i;
}
inline void expectNear(const DVector& a, const DVector& b, double tolerance = 1e-12) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(a[i], b[i], tolerance) << "axis " << i;
}
