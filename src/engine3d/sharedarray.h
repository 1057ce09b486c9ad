// An array that several objects can hold: a copy of it shares the elements.
//
// Hundreds of ships, shots and pieces of debris use one loaded model this way. Whoever wants to
// change the elements for itself alone calls unshare() first.
#pragma once

#include <memory>
#include <span>
#include <vector>

template <class T>
class SharedArray {
public:
    SharedArray() = default;
    explicit SharedArray(std::vector<T> elements)
        : array_(std::make_shared<std::vector<T>>(std::move(elements))) {}

    int size() const { return array_ ? static_cast<int>(array_->size()) : 0; }
    bool empty() const { return size() == 0; }
    T* data() const { return array_ ? array_->data() : nullptr; }
    T& operator[](int index) const { return (*array_)[static_cast<size_t>(index)]; }
    T* begin() const { return data(); }
    T* end() const { return data() + size(); }
    operator std::span<T>() const { return {begin(), end()}; }

    bool sharedWith(const SharedArray& other) const { return array_ && array_ == other.array_; }
    void unshare() {
        if (array_ && array_.use_count() > 1) array_ = std::make_shared<std::vector<T>>(*array_);
    }
    void reset() { array_.reset(); }

private:
    std::shared_ptr<std::vector<T>> array_;
};
