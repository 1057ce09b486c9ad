// A reference that gives null once its target is gone.
//
// Whoever keeps a ship, a system, a world object or a 3D object beyond the present call keeps a
// Ref to it. The target derives from Referable; its destructor, or an early dropRefs(), empties
// every Ref that leads to it.
#pragma once

#include <memory>
#include <type_traits>

class Referable {
public:
    Referable() = default;
    // A copy is a thing of its own: the references stay with the original.
    Referable(const Referable&) {}
    Referable& operator=(const Referable&) { return *this; }
    ~Referable() { dropRefs(); }

    // From now on every reference to this thing gives null, though it may live on for a while.
    void dropRefs() {
        if (anchor_) anchor_->target = nullptr;
        anchor_.reset();
    }

private:
    template <class T>
    friend class Ref;
    struct Anchor {
        const Referable* target;
    };
    const std::shared_ptr<Anchor>& anchor() const {
        if (!anchor_) anchor_ = std::make_shared<Anchor>(Anchor{this});
        return anchor_;
    }
    mutable std::shared_ptr<Anchor> anchor_;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) {
        if (target) anchor_ = static_cast<const Referable*>(target)->anchor();
    }

    T* get() const {
        if (!anchor_ || !anchor_->target) return nullptr;
        return static_cast<T*>(const_cast<Referable*>(anchor_->target));
    }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return anchor_ && anchor_->target; }
    void reset() { anchor_.reset(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.get() == b; }

private:
    std::shared_ptr<Referable::Anchor> anchor_;
};
