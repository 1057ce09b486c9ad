// Owns what a module opened, and closes it with that module's own function.
//
// It stands where the module's functions want a plain pointer. A result that nobody keeps is
// closed at once, so it does not turn into a pointer. To see the result of closing, pass
// handle.release() to the closing function.
#pragma once

#include <memory>

template <auto close>
struct HandleCloser {
    template <typename T>
    void operator()(T* opened) const {
        close(opened);
    }
};

template <typename T, auto close>
class Handle : public std::unique_ptr<T, HandleCloser<close>> {
public:
    using std::unique_ptr<T, HandleCloser<close>>::unique_ptr;

    operator T*() const& { return this->get(); }
    operator T*() const&& = delete;
};
