// A list whose entries may be added and removed while it is being walked, by nested walks too.
//
// Removal marks an entry; it is freed when no walk is open, so the callback that removes itself
// still stands on firm ground. A walk visits what was in the list when it began and is still in it.
// Entries keep their address.
#pragma once

#include <cstddef>
#include <cstdint>
#include <list>
#include <type_traits>
#include <utility>

template <class T>
class SweepList {
public:
    SweepList() = default;
    SweepList(const SweepList&) = delete;
    SweepList& operator=(const SweepList&) = delete;

    T& addLast(T value) { return entries_.emplace_back(std::move(value), ++serial_).value; }
    T& addFirst(T value) { return entries_.emplace_front(std::move(value), ++serial_).value; }

    // Marks the entry at this address; false when the list doesn't hold it (any more).
    bool remove(const T* value) {
        return value && removeIf([value](const T& other) { return &other == value; }) > 0;
    }

    template <class Test>
    size_t removeIf(Test test) {
        size_t count = 0;
        for (Entry& entry : entries_) {
            if (entry.removed || !test(std::as_const(entry.value))) continue;
            entry.removed = true;
            ++count;
        }
        sweep();
        return count;
    }

    void clear() {
        removeIf([](const T&) { return true; });
    }

    // Calls visit(T&) for each entry, first to last. A visitor that returns bool ends the walk
    // with false.
    template <class Visitor>
    void forEach(Visitor visit) {
        const Walk walk(*this);
        const uint64_t newest = serial_;
        for (Entry& entry : entries_) {
            if (entry.removed || entry.serial > newest) continue;
            if constexpr (std::is_same_v<std::invoke_result_t<Visitor, T&>, bool>) {
                if (!visit(entry.value)) return;
            } else {
                visit(entry.value);
            }
        }
    }

    // The first entry that passes the test, or null.
    template <class Test>
    T* find(Test test) {
        for (Entry& entry : entries_)
            if (!entry.removed && test(std::as_const(entry.value))) return &entry.value;
        return nullptr;
    }

    bool holds(const T* value) const {
        for (const Entry& entry : entries_)
            if (&entry.value == value) return !entry.removed;
        return false;
    }

    size_t size() const {
        size_t count = 0;
        for (const Entry& entry : entries_) count += !entry.removed;
        return count;
    }
    bool empty() const { return size() == 0; }

private:
    struct Entry {
        Entry(T v, uint64_t s) : value(std::move(v)), serial(s) {}
        T value;
        uint64_t serial;
        bool removed = false;
    };
    struct Walk {
        explicit Walk(SweepList& l) : list(l) { ++list.walks_; }
        ~Walk() {
            --list.walks_;
            list.sweep();
        }
        SweepList& list;
    };

    void sweep() {
        if (walks_ > 0) return;
        // A destructor may come back to this list: what goes is first taken out of it.
        std::list<Entry> gone;
        for (auto it = entries_.begin(); it != entries_.end();) {
            const auto next = std::next(it);
            if (it->removed) gone.splice(gone.end(), entries_, it);
            it = next;
        }
    }

    std::list<Entry> entries_;
    uint64_t serial_ = 0;
    int walks_ = 0;
};
