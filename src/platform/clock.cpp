#include "platform/clock.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>
#include <thread>

namespace {

constexpr uint64_t firstMicrosecond = 1'000'000'000;

class ThreadTimer : public PeriodicTimer {
public:
    ThreadTimer(uint32_t milliseconds, std::function<void()> callback)
        : shared_(std::make_shared<Shared>()) {
        std::thread([shared = shared_, milliseconds, callback = std::move(callback)] {
            auto due = std::chrono::steady_clock::now();
            std::unique_lock lock(shared->mutex);
            while (!shared->stopped) {
                due += std::chrono::milliseconds(milliseconds);
                if (shared->stop.wait_until(lock, due, [&] { return shared->stopped; })) return;
                lock.unlock();
                callback();
                lock.lock();
            }
        }).detach();
    }
    ~ThreadTimer() override {
        const std::lock_guard lock(shared_->mutex);
        shared_->stopped = true;
        shared_->stop.notify_one();
    }

private:
    struct Shared {
        std::mutex mutex;
        std::condition_variable stop;
        bool stopped = false;
    };
    std::shared_ptr<Shared> shared_;
};

class SystemClock : public Clock {
public:
    uint64_t microseconds() override {
        const auto passed = std::chrono::steady_clock::now() - start_;
        return firstMicrosecond +
               static_cast<uint64_t>(
                   std::chrono::duration_cast<std::chrono::microseconds>(passed).count());
    }
    void sleepMicroseconds(uint64_t duration) override {
        std::this_thread::sleep_for(std::chrono::microseconds(duration));
    }
    std::unique_ptr<PeriodicTimer> every(uint32_t milliseconds,
                                         std::function<void()> callback) override {
        try {
            return std::make_unique<ThreadTimer>(std::max(milliseconds, 1u), std::move(callback));
        } catch (const std::system_error&) {
            return nullptr;  // the system has no thread left
        }
    }

private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace

Clock& Clock::real() {
    static SystemClock& clock = *new SystemClock;
    return clock;
}
