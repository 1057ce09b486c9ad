#include "game/ai/core/arithmetic.h"

#include <algorithm>

namespace {

template <class Operation>
ProcessPtr binary(const char* name, NumberCell a, NumberCell b, NumberCell result,
                  Operation apply) {
    return makeProcess(name, {a, b}, {result}, [apply](RProcess& process) {
        process.out().SetDouble(0, apply(process.in().get<double>(0), process.in().get<double>(1)));
        return Status::running;
    });
}

}  // namespace

ProcessPtr MinOfProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MinOfProcess", a, b, result, std::ranges::min);
}

ProcessPtr MaxOfProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MaxOfProcess", a, b, result, std::ranges::max);
}

ProcessPtr AddProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("AddProcess", a, b, result, std::plus{});
}

ProcessPtr SubtractProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("SubtractProcess", a, b, result, std::minus{});
}

ProcessPtr MultiplyProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MultiplyProcess", a, b, result, std::multiplies{});
}

ProcessPtr DivideProcess(NumberCell a, NumberCell b, NumberCell result) {
    return makeProcess("DivideProcess", {a, b}, {result}, [=](RProcess&) {
        const double dividend = a.get(), divisor = b.get();
        result.set(divisor != 0 ? dividend / divisor : dividend == 0 ? 1 : 1e30);
        return failWhen(divisor == 0 && dividend != 0);
    });
}

ProcessPtr BoxedValueOfProcess(NumberCell value, NumberCell bound, NumberCell otherBound,
                               NumberCell result) {
    return makeProcess("BoxedValueOfProcess", {value, bound, otherBound}, {result}, [=](RProcess&) {
        const double p = bound.get(), q = otherBound.get();
        result.set(std::clamp(value.get(), std::min(p, q), std::max(p, q)));
        return Status::running;
    });
}
