// Volumes made of convex surfaces, read from geometry files (docs/systems.md).
#pragma once

#include "math/vector.h"

#include <memory>
#include <string_view>
#include <vector>

class ConvexSurface {
public:
    virtual ~ConvexSurface() = default;
    virtual void Draw() = 0;
    virtual bool Contains(const Vector& point) const = 0;
    virtual void SetScale(float scale) = 0;  // of what is seen; the volume stays
    virtual void Move(const Vector& step) = 0;
};

// Null for an unknown kind.
std::unique_ptr<ConvexSurface> convexSurfaceCreate(std::string_view kind, std::string_view data);

class Geometry {
public:
    explicit Geometry(std::string_view text);

    void Draw();
    bool Contains(const Vector& point) const;
    void SetScale(float scale);
    void Move(const Vector& step);

private:
    std::vector<std::unique_ptr<ConvexSurface>> surfaces_;
};

Geometry* geometryLoad(std::string_view fileName);  // each file once; null when it is missing
