// Cells: the variables that the processes of one tree share.
//
//     const VectorCell point(shipPosition(ship));  // a new cell
//     const VectorCell same = point;               // one more holder of it
//     same.set(point.get() + step);
//
// A cell lives as long as somebody holds it, and then goes to a pool: trees are built and dropped
// many times a second. A handle without a cell reads as zero and ignores what is written.
#pragma once

#include "base/ref.h"
#include "game/ai/core/listed.h"
#include "game/names.h"
#include "math/dvector.h"

#include <initializer_list>
#include <new>
#include <stdexcept>
#include <utility>
#include <variant>
#include <vector>

using MemoryExhausted = std::bad_alloc;

struct RRSVar {
    using Value =
        std::variant<int, double, Ref<Ship>, const void*, DVector, DMatrix, std::vector<double>>;

    Value value;
    int refcount = 0;
    int serial = 0;  // it keeps it when it is recycled
};

RRSVar* AllocateRRSVar();      // an int that nobody holds
int FreeRRSVar(RRSVar* cell);  // returns how many are still in use
int RRSVarsInUse();
void PrintRRSVarPool();
void DrainRRSVarPool();  // from now on no cell is recycled
// False: marks the present state and returns 0. True: the cells that were taken since the mark.
int CountAllocations(bool sinceMark);

// Holds a cell of any type.
class Cell {
public:
    Cell() = default;
    explicit Cell(RRSVar::Value value);
    Cell(const Cell& other) : var_(other.var_) {
        if (var_) ++var_->refcount;
    }
    Cell& operator=(Cell other) {
        std::swap(var_, other.var_);
        return *this;
    }
    ~Cell() {
        if (var_ && --var_->refcount == 0) FreeRRSVar(var_);
    }

    RRSVar* var() const { return var_; }
    explicit operator bool() const { return var_ != nullptr; }

private:
    RRSVar* var_ = nullptr;
};

template <class T>
class CellOf : public Cell {
public:
    CellOf() = default;
    explicit CellOf(T value) : Cell(RRSVar::Value(std::move(value))) {}

    T get() const { return var() ? std::get<T>(var()->value) : T{}; }
    void set(T value) const {
        if (var()) std::get<T>(var()->value) = std::move(value);
    }
};

using IntCell = CellOf<int>;
using NumberCell = CellOf<double>;
using VectorCell = CellOf<DVector>;
using MatrixCell = CellOf<DMatrix>;
using ArrayCell = CellOf<std::vector<double>>;
using PointerCell = CellOf<const void*>;  // for what outlives every plan, such as a literal

class ShipCell : public Cell {
public:
    ShipCell() = default;
    explicit ShipCell(Ship* ship);

    Ship* get() const;  // null once the ship is deleted
    void set(Ship* ship) const;
};

// The cells that a process reads, or those that it writes.
class RRSVarList : public Listed<RRSVarList> {
public:
    struct IndexOutOfRange : std::out_of_range {
        IndexOutOfRange() : std::out_of_range("no cell of this index") {}
    };

    RRSVarList() = default;
    RRSVarList(std::initializer_list<Cell> cells);

    RRSVarList Clone() const { return *this; }  // the same cells
    int count() const { return int(cells_.size()); }
    int CountRefs() const;

    RRSVar& at(int index) const;  // throws IndexOutOfRange, as the setters do
    int SetInt(int index, int value) const;
    double SetDouble(int index, double value) const;
    const void* SetPointer(int index, const void* value) const;

    // Zero when there is no such cell.
    template <class T>
    T get(int index) const {
        return has(index) ? std::get<T>(at(index).value) : T{};
    }
    bool has(int index) const { return index >= 0 && index < count() && cells_[size_t(index)]; }

private:
    std::vector<Cell> cells_;
};

void rrsVarListSetVector(const RRSVarList& list, int index, const DVector& value);  // never throws
DVector rrsVarListGetVector(const RRSVarList& list, int index);
