// Things that are known outside by small numbers, from 1 up; a free number is given out again.
#pragma once

#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

template <class T>
class HandleTable {
public:
    std::ptrdiff_t add(std::unique_ptr<T> thing) {
        for (size_t i = 0; i < things_.size(); ++i) {
            if (things_[i]) continue;
            things_[i] = std::move(thing);
            return static_cast<std::ptrdiff_t>(i) + 1;
        }
        things_.push_back(std::move(thing));
        return static_cast<std::ptrdiff_t>(things_.size());
    }
    // Null for a number that names nothing.
    T* find(std::ptrdiff_t handle) const {
        const auto index = static_cast<size_t>(handle - 1);
        return index < things_.size() ? things_[index].get() : nullptr;
    }
    void remove(std::ptrdiff_t handle) {
        if (find(handle)) things_[static_cast<size_t>(handle - 1)].reset();
    }
    void clear() { things_.clear(); }

private:
    std::vector<std::unique_ptr<T>> things_;
};
