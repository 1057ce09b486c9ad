// The list of shots or of beams: newest first, one step to the next, and entries may end while it
// is walked.
//
// An entry that ends leaves the list at once, and is destroyed when no walk is open.
#pragma once

#include "base/ref.h"

#include <memory>
#include <utility>
#include <vector>

template <class T>
class FlightList;

template <class T>
class InFlight : public Referable {
    friend class FlightList<T>;
    T *next_ = nullptr, *previous_ = nullptr;
    bool listed_ = false;
};

template <class T>
class FlightList {
public:
    FlightList() = default;
    FlightList(const FlightList&) = delete;
    FlightList& operator=(const FlightList&) = delete;
    ~FlightList() {
        while (first_) remove(first_);
    }

    T* next(const T* entry) const { return entry ? entry->next_ : first_; }

    T* addFirst(std::unique_ptr<T> owned) {
        T* entry = owned.release();
        entry->listed_ = true;
        entry->next_ = std::exchange(first_, entry);
        if (entry->next_) entry->next_->previous_ = entry;
        return entry;
    }

    void remove(T* entry) {
        if (!std::exchange(entry->listed_, false)) return;
        // It keeps its own link, by which a walk that stands on it goes on.
        (entry->previous_ ? entry->previous_->next_ : first_) = entry->next_;
        if (entry->next_) entry->next_->previous_ = entry->previous_;
        entry->dropRefs();
        std::unique_ptr<T> owned(entry);
        if (walks_ > 0) ended_.push_back(std::move(owned));
    }

    template <class Visitor>
    void forEach(const Visitor& visit) {
        const Walk walk(*this);
        for (T* entry = first_; entry; entry = entry->next_)
            if (entry->listed_) visit(*entry);
    }

private:
    struct Walk {
        explicit Walk(FlightList& walked) : list(walked) { ++list.walks_; }
        ~Walk() {
            if (--list.walks_ == 0) list.ended_.clear();
        }
        FlightList& list;
    };

    T* first_ = nullptr;
    std::vector<std::unique_ptr<T>> ended_;
    int walks_ = 0;
};
