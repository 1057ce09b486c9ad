// A texture id that holds one reference to its texture for as long as it lives.
#pragma once

#include "engine3d/texture.h"

#include <utility>

class TextureRef {
public:
    TextureRef() = default;
    explicit TextureRef(int id) : id_(textureAddRef(id)) {}
    TextureRef(const TextureRef& other) : TextureRef(other.id_) {}
    TextureRef(TextureRef&& other) noexcept : id_(std::exchange(other.id_, 0)) {}
    TextureRef& operator=(TextureRef other) noexcept {
        std::swap(id_, other.id_);
        return *this;
    }
    ~TextureRef() {
        if (id_) textureRelease(id_);
    }

    operator int() const { return id_; }  // 0: no texture

private:
    int id_ = 0;
};
