#include "game/world/convex.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/objectreader.h"
#include "engine3d/poly.h"
#include "game/core/files.h"

#include <algorithm>
#include <map>

namespace {

ProgramState<std::map<std::string, Geometry, TextLessNoCase>> geometries;

class Sphere final : public ConvexSurface {
public:
    // The model file, the centre and the radius.
    explicit Sphere(std::string_view line) {
        auto words = textTokens(line);
        words.resize(5);
        const auto number = [&words](size_t i) { return float(textLeadingDouble(words[i])); };
        centre_ = {number(1), number(2), number(3)};
        radius_ = number(4);
        model_.reset(objectReadLWOB(words[0], "gascloud"));
        if (!model_) return;
        objectPrepareVertexArrays(model_.get());
        model_->position = centre_;
        SetScale(radius_);
    }

    void Draw() override {
        if (model_) polyDrawObject(model_.get(), 0);
    }
    bool Contains(const Vector& point) const override {
        return vectorLengthSquared(point - centre_) <= double(radius_) * radius_;
    }
    void SetScale(float scale) override {
        if (model_) objectScale(model_.get(), scale, scale, scale);
    }
    void Move(const Vector& step) override {
        if (model_) objectMoveLocalVector(model_.get(), step);
        centre_ += step;
    }

private:
    ObjectTree model_;
    Vector centre_;
    float radius_ = 0;
};

}  // namespace

std::unique_ptr<ConvexSurface> convexSurfaceCreate(std::string_view kind, std::string_view data) {
    if (kind.find("Sphere") != kind.npos) return std::make_unique<Sphere>(data);
    logDataFault("geometry", 0, kind, "Unrecognized convex surface");
    return nullptr;
}

Geometry::Geometry(std::string_view text) {
    LineReader lines(text);
    auto first = lines.next();
    while (first && first->starts_with('#')) first = lines.next();
    for (int left = textLeadingInt(first.value_or("")); left > 0; --left) {
        const auto kind = lines.next();
        const auto data = lines.next();
        if (!data) break;
        if (auto surface = convexSurfaceCreate(*kind, *data))
            surfaces_.push_back(std::move(surface));
    }
}

void Geometry::Draw() {
    for (const auto& surface : surfaces_) surface->Draw();
}

bool Geometry::Contains(const Vector& point) const {
    return std::ranges::any_of(surfaces_, [&](const auto& one) { return one->Contains(point); });
}

void Geometry::SetScale(float scale) {
    for (const auto& surface : surfaces_) surface->SetScale(scale);
}

void Geometry::Move(const Vector& step) {
    for (const auto& surface : surfaces_) surface->Move(step);
}

Geometry* geometryLoad(std::string_view fileName) {
    if (const auto known = geometries->find(fileName); known != geometries->end())
        return &known->second;
    const auto file = fileLoadWhole(fileName);
    if (!file) return nullptr;
    return &geometries->emplace(fileName, textOf(*file)).first->second;
}
