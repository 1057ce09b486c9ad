// One device of the machine: the real one, or the one that a test has put in its place.
//
//     FakeClock clock;
//     Installed<Clock> installed(clock);  // Clock::get() gives the fake until the end of the scope
//
// Real devices are never destroyed: what runs at the program's exit still uses them.
#pragma once

#include <utility>

template <class Device>
class Installed;

template <class Device>
class MachineDevice {
public:
    static Device& get() { return installed_ ? *installed_ : Device::real(); }

private:
    friend class Installed<Device>;
    static inline Device* installed_ = nullptr;
};

template <class Device>
class [[nodiscard]] Installed {
public:
    explicit Installed(Device& device)
        : previous_(std::exchange(MachineDevice<Device>::installed_, &device)) {}
    ~Installed() { MachineDevice<Device>::installed_ = previous_; }
    Installed(const Installed&) = delete;
    Installed& operator=(const Installed&) = delete;

private:
    Device* previous_;
};
