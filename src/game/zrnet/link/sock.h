// The base of all socket objects, and the manager that owns them.
//
// The manager hands the events of platform/sockets to its sockets, so their handlers run wherever
// the input is polled. A socket that fails is only marked as dead; the manager's next tick calls
// its death hook and deletes it. Handlers may tick again, so whoever keeps a socket keeps a Ref.
#pragma once

#include "base/ref.h"
#include "game/zrnet/link/address.h"
#include "platform/sockets.h"

#include <functional>
#include <memory>
#include <vector>

enum class SockState { open, connecting, connected, listening, shutDown, failed, closed, bound };

enum class SockResult {
    ok = 0,
    socketFailed = 2,
    bindFailed,
    listenFailed,
    emptyAddress,
    connectFailed,
    unknownHost,
    shutdownFailed,
};

class SockManager;

class Sock : public Referable {
public:
    Sock(SockManager& owner, NetProtocol protocol) : owner_(owner), protocol_(protocol) {}
    Sock(const Sock&) = delete;
    Sock& operator=(const Sock&) = delete;
    virtual ~Sock() { Close(); }

    void Fail();
    void FailQuietly();  // without its death hook
    bool dead() const { return state_ == SockState::failed; }
    SockState state() const { return state_; }
    const SockAddress& address() const { return address_; }  // a stream's is that of its peer

    std::function<void()> deathHook;

protected:
    friend class SockManager;
    virtual void OnRead() = 0;
    virtual void OnWrite() {}
    virtual void OnConnect() {}
    virtual void OnClose() { Fail(); }
    virtual void CatchUp() {}  // after a stall, when nobody has told the events
    virtual void Tick() {}

    [[nodiscard]] bool Open(SocketKind kind);
    [[nodiscard]] SockResult Bind(uint16_t port, SocketKind kind);
    void Select(SocketEvents events);
    void Close();

    SockManager& owner_;
    const NetProtocol protocol_;
    SockState state_ = SockState::open;
    SocketHandle handle_ = noSocket;
    SockAddress address_;
};

class SockManager : public SocketListener {
public:
    void Start();
    void Stop();  // deletes all sockets
    bool started() const { return started_; }

    template <class Kind, class... Arguments>
    Kind& Create(Arguments&&... arguments) {
        sockets_.push_back(std::make_unique<Kind>(*this, std::forward<Arguments>(arguments)...));
        return static_cast<Kind&>(*sockets_.back());
    }
    void Delete(const Sock* sock);  // at once, without its death hook; may be null

    void Tick();
    uint32_t now() const { return now_; }  // ms, as of the last tick
    bool AnyLive(const std::function<bool(const Sock&)>& test) const;

    void socketEvent(SocketHandle handle, SocketEvent event, bool failed) override;

private:
    std::vector<Ref<Sock>> newestFirst() const;
    void reapDead();

    std::vector<std::unique_ptr<Sock>> sockets_;
    bool started_ = false;
    uint32_t now_ = 0;
};
