#include "game/ai/core/arithmetic.h"

#include <algorithm>

namespace {

template <class Operation>
Process binary(const char* name, NumberCell a, NumberCell b, NumberCell result, Operation apply) {
    return makeProcess(name, {a, b}, {result}, [apply](RProcess& process) {
        process.out().SetDouble(0, apply(process.in().get<double>(0), process.in().get<double>(1)));
        return Status::running;
    });
}

}  // namespace

Process MinOfProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MinOfProcess", a, b, result, std::ranges::min);
}

Process MaxOfProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MaxOfProcess", a, b, result, std::ranges::max);
}

Process AddProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("AddProcess", a, b, result, std::plus{});
}

Process SubtractProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("SubtractProcess", a, b, result, std::minus{});
}

Process MultiplyProcess(NumberCell a, NumberCell b, NumberCell result) {
    return binary("MultiplyProcess", a, b, result, std::multiplies{});
}

Process DivideProcess(NumberCell a, NumberCell b, NumberCell result) {
    return makeProcess("DivideProcess", {a, b}, {result}, [=](RProcess&) {
        const double dividend = a.get(), divisor = b.get();
        result.set(divisor != 0 ? dividend / divisor : dividend == 0 ? 1 : 1e30);
        return failWhen(divisor == 0 && dividend != 0);
    });
}

Process BoxedValueOfProcess(NumberCell value, NumberCell bound, NumberCell otherBound,
                            NumberCell result) {
    return makeProcess("BoxedValueOfProcess", {value, bound, otherBound}, {result}, [=](RProcess&) {
        const double p = bound.get(), q = otherBound.get();
        result.set(std::clamp(value.get(), std::min(p, q), std::max(p, q)));
        return Status::running;
    });
}
