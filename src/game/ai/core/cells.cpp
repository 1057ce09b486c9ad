#include "game/ai/core/cells.h"

#include "base/state.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"

#include <cstdio>
#include <memory>

namespace {

constexpr size_t poolCapacity = 256;

struct Pool {
    std::vector<std::unique_ptr<RRSVar>> free;
    bool recycling = true;
    int serials = 0;
    int markedSize = 0, markedSerials = 0;
};

ProgramState<Pool> pool;
int cellsInUse = 0;  // cells may outlive a reset of the pool

}  // namespace

RRSVar* AllocateRRSVar() {
    ++cellsInUse;
    if (pool->free.empty()) return new RRSVar{{}, 0, pool->serials++};
    RRSVar* cell = pool->free.back().release();
    pool->free.pop_back();
    return cell;
}

int FreeRRSVar(RRSVar* cell) {
    std::unique_ptr<RRSVar> owned(cell);
    cell->value = 0;
    if (pool->recycling && pool->free.size() < poolCapacity) pool->free.push_back(std::move(owned));
    return --cellsInUse;
}

int RRSVarsInUse() { return cellsInUse; }

void PrintRRSVarPool() {
    if (!pool->recycling) return;
    std::printf("Recycled stuff:\n");
    for (const auto& cell : pool->free) std::printf("%d\n", cell->serial);
    std::printf("---------------\n");
}

void DrainRRSVarPool() {
    pool->recycling = false;
    pool->free.clear();
}

int CountAllocations(bool sinceMark) {
    const int size = int(pool->free.size());
    if (sinceMark) return pool->serials - pool->markedSerials + pool->markedSize - size;
    pool->markedSize = size;
    pool->markedSerials = pool->serials;
    return 0;
}

Cell::Cell(RRSVar::Value value) : var_(AllocateRRSVar()) {
    var_->value = std::move(value);
    var_->refcount = 1;
}

ShipCell::ShipCell(Ship* ship) : Cell(RRSVar::Value(Ref<Ship>(ship))) {}

Ship* ShipCell::get() const {
    Ship* ship = var() ? std::get<Ref<Ship>>(var()->value).get() : nullptr;
    return shipIsValid(ship) ? ship : nullptr;
}

void ShipCell::set(Ship* ship) const {
    if (var()) std::get<Ref<Ship>>(var()->value) = ship;
}

RRSVarList::RRSVarList(std::initializer_list<Cell> cells) : cells_(cells) {
    for (const Cell& cell : cells_)
        if (!cell) debugPrint("Bad RRSVar in RRSVarList!");
}

int RRSVarList::CountRefs() const {
    int sum = 0;
    for (const Cell& cell : cells_)
        if (cell) sum += cell.var()->refcount;
    return sum;
}

RRSVar& RRSVarList::at(int index) const {
    if (!has(index)) throw IndexOutOfRange();
    return *cells_[size_t(index)].var();
}

int RRSVarList::SetInt(int index, int value) const {
    return std::get<int>(at(index).value) = value;
}

double RRSVarList::SetDouble(int index, double value) const {
    return std::get<double>(at(index).value) = value;
}

const void* RRSVarList::SetPointer(int index, const void* value) const {
    return std::get<const void*>(at(index).value) = value;
}

void rrsVarListSetVector(const RRSVarList& list, int index, const DVector& value) {
    if (list.has(index)) std::get<DVector>(list.at(index).value) = value;
}

DVector rrsVarListGetVector(const RRSVarList& list, int index) { return list.get<DVector>(index); }
