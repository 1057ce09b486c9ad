#include "math/dvector.h"

DVector& vec3dZero(DVector& v) { return v = {}; }
DVector& vec3dSet(DVector& v, double x, double y, double z) { return v = {x, y, z}; }
DVector& vec3dSetAll(DVector& v, int n) { return v = {double(n), double(n), double(n)}; }
DVector& vec3dAssign(DVector& v, double x, double y, double z) { return v = {x, y, z}; }
DVector& vec3dAdd(DVector& out, const DVector& a, const DVector& b) { return out = a + b; }
DVector& vec3dSub(DVector& out, const DVector& a, const DVector& b) { return out = a - b; }
DVector& vec3dScale(DVector& out, const DVector& v, double s) { return out = v * s; }
DVector& vec3dDivScalar(DVector& out, const DVector& v, double s) { return out = v * (1 / s); }
DVector& vec3dAddXYZ(DVector& v, double dx, double dy, double dz) { return v += {dx, dy, dz}; }
DVector& vec3dSubXYZ(DVector& v, double dx, double dy, double dz) { return v -= {dx, dy, dz}; }

double dvectorNormalize(DVector& v) {
    const double length = vec3dLength(v);
    if (length == 0) return 0;
    v *= 1 / length;
    return length;
}

DVector vec3Normalized(DVector v) {
    dvectorNormalize(v);
    return v;
}

DVector operator*(const DMatrix& m, const DVector& v) {
    return {vec3Dot(m[0], v), vec3Dot(m[1], v), vec3Dot(m[2], v)};
}
DVector& mat3dMulVec(DVector& out, const DMatrix& m, const DVector& v) { return out = m * v; }

DMatrix& mat3dFromFloat(DMatrix& out, const Matrix& m) {
    for (int i = 0; i < 3; ++i) out[i] = DVector(m.row(i));
    return out;
}

Matrix mat3dToFloat(const DMatrix& m) {
    Matrix out;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) out[i][j] = float(m[i][j]);
    return out;
}

void mat3dSet(DMatrix& m, double m00, double m01, double m02, double m10, double m11, double m12,
              double m20, double m21, double m22) {
    m = {{{m00, m01, m02}, {m10, m11, m12}, {m20, m21, m22}}};
}

DMatrix& mat3dCopy(DMatrix& out, const DMatrix& m) { return out = m; }

void mat3dSetColumn(DMatrix& m, int k, const DVector& v) {
    for (int i = 0; i < 3; ++i) m[i][k] = v[i];
}
