// A base class that keeps all living objects of a class in a list, the newest first: for the
// reports of what was never freed.
#pragma once

template <class T>
class Listed {
public:
    static int liveCount() { return count_; }

    template <class Visit>
    static void forEachLive(Visit visit) {
        for (Listed* entry = first_; entry; entry = entry->next_) visit(static_cast<T&>(*entry));
    }

protected:
    Listed() : next_(first_) {
        if (next_) next_->previous_ = this;
        first_ = this;
        ++count_;
    }
    Listed(const Listed&) : Listed() {}
    Listed& operator=(const Listed&) { return *this; }
    ~Listed() {
        (previous_ ? previous_->next_ : first_) = next_;
        if (next_) next_->previous_ = previous_;
        --count_;
    }

private:
    static inline Listed* first_ = nullptr;
    static inline int count_ = 0;
    Listed *next_, *previous_ = nullptr;
};
