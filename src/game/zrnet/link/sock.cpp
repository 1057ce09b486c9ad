#include "game/zrnet/link/sock.h"

#include "platform/clock.h"

#include <algorithm>
#include <utility>

namespace {
constexpr uint32_t stallMs = 250;
}

void Sock::Fail() {
    state_ = SockState::failed;
    Select({});
}

void Sock::FailQuietly() {
    deathHook = nullptr;
    Fail();
}

bool Sock::Open(SocketKind kind) {
    Close();
    const auto family = protocol_ == NetProtocol::ip ? SocketFamily::ip : SocketFamily::ipx;
    handle_ = Sockets::get().open(family, kind);
    state_ = handle_ == noSocket ? SockState::closed : SockState::open;
    return handle_ != noSocket;
}

SockResult Sock::Bind(uint16_t port, SocketKind kind) {
    if (port == 0) return SockResult::emptyAddress;
    if (!Open(kind)) return SockResult::socketFailed;
    if (!Sockets::get().bind(handle_, port)) {
        Close();
        return SockResult::bindFailed;
    }
    state_ = SockState::bound;
    address_.type = protocol_;
    address_.SetPort(port);
    return SockResult::ok;
}

void Sock::Select(SocketEvents events) {
    if (handle_ != noSocket) Sockets::get().select(handle_, owner_, events);
}

void Sock::Close() {
    if (handle_ == noSocket) return;
    Sockets::get().close(std::exchange(handle_, noSocket));
    state_ = SockState::closed;
}

void SockManager::Start() {
    started_ = true;
    now_ = tickCount();
}

void SockManager::Stop() {
    sockets_.clear();
    started_ = false;
}

void SockManager::Delete(const Sock* sock) {
    std::erase_if(sockets_, [&](const auto& one) { return one.get() == sock; });
}

bool SockManager::AnyLive(const std::function<bool(const Sock&)>& test) const {
    return std::ranges::any_of(sockets_,
                               [&](const auto& one) { return !one->dead() && test(*one); });
}

void SockManager::socketEvent(SocketHandle handle, SocketEvent event, bool failed) {
    const auto found =
        std::ranges::find_if(sockets_, [&](const auto& one) { return one->handle_ == handle; });
    if (found == sockets_.end()) return Sockets::get().select(handle, *this, {});
    Sock& sock = **found;
    switch (event) {
        case SocketEvent::read:
        case SocketEvent::accept:
            return sock.OnRead();
        case SocketEvent::write:
            return sock.OnWrite();
        case SocketEvent::connect:
            return failed ? sock.Fail() : sock.OnConnect();
        case SocketEvent::close:
            return sock.OnClose();
    }
}

void SockManager::Tick() {
    const uint32_t previous = std::exchange(now_, tickCount());
    if (now_ - previous > stallMs)
        for (const Ref<Sock>& sock : newestFirst())
            if (sock) sock->CatchUp();
    for (const Ref<Sock>& sock : newestFirst())
        if (sock) sock->Tick();
    reapDead();
}

std::vector<Ref<Sock>> SockManager::newestFirst() const {
    std::vector<Ref<Sock>> all;
    for (size_t i = sockets_.size(); i-- > 0;) all.emplace_back(sockets_[i].get());
    return all;
}

void SockManager::reapDead() {
    for (;;) {
        const auto found = std::find_if(sockets_.rbegin(), sockets_.rend(),
                                        [](const auto& one) { return one->dead(); });
        if (found == sockets_.rend()) return;
        // Out of the list first: its hook may tick again.
        const std::unique_ptr<Sock> sock = std::move(*found);
        sockets_.erase(std::next(found).base());
        if (const auto hook = std::exchange(sock->deathHook, nullptr)) hook();
    }
}
