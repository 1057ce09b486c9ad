// Sockets as the game's network layer asks for them: streams and datagrams over TCP/IP, never
// blocking, their events told on the main thread.
//
// Who wants a socket's events selects them with a listener; pump(), which the input poll calls,
// tells them. A handle is never used twice, so a late event can't reach the wrong socket. The older
// network protocol that the game also knows does not exist here: opening a socket for it fails.
//
// The setting "address" gives this game an IP address of its own, so that several can run on one
// machine: 127.0.0.2, 127.0.0.3 and so on reach each other like machines in one house. From
// such an address nothing leaves the machine, not even the look-up of a name.
#pragma once

#include "base/flags.h"
#include "platform/device.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

using SocketHandle = int32_t;
constexpr SocketHandle noSocket = -1;

enum class SocketFamily : uint16_t { ip = 2, ipx = 6 };
enum class SocketKind { stream = 1, datagram = 2 };

struct NetAddress {
    uint32_t ip = 0;  // 10.0.0.1 is 0x0A000001
    uint16_t port = 0;
    bool operator==(const NetAddress&) const = default;
};
constexpr uint32_t broadcastIp = 0xFFFFFFFF;

enum class SocketEvent : uint32_t {
    read = 1,
    write = 2,
    accept = 8,
    connect = 16,  // told once
    close = 32,    // by the peer, after everything it sent was read; told once
};
using SocketEvents = Flags<SocketEvent>;

class SocketListener {
public:
    SocketListener() = default;
    SocketListener(const SocketListener&) = delete;
    SocketListener& operator=(const SocketListener&) = delete;
    virtual ~SocketListener();  // gets no more events
    virtual void socketEvent(SocketHandle socket, SocketEvent event, bool failed) = 0;
};

enum class ConnectState { connected, pending, failed };
enum class SocketDirection { receive = 0, send = 1, both = 2 };

// What a send or receive gives in place of a count.
constexpr int socketWouldBlock = -1;
constexpr int socketError = -2;

class Sockets : public MachineDevice<Sockets> {
public:
    static Sockets& real();
    virtual ~Sockets() = default;

    virtual SocketHandle open(SocketFamily family, SocketKind kind) = 0;
    // What a stream has sent still arrives.
    virtual void close(SocketHandle socket) = 0;

    virtual bool bind(SocketHandle socket, uint16_t port) = 0;
    virtual bool listen(SocketHandle socket, int backlog) = 0;
    virtual SocketHandle accept(SocketHandle socket, NetAddress& peer) = 0;  // or noSocket
    // Without waiting the result is pending, and a connect event follows. Waiting ends after five
    // seconds.
    virtual ConnectState connect(SocketHandle socket, const NetAddress& to, bool wait) = 0;
    virtual bool shutdown(SocketHandle socket, SocketDirection direction) = 0;

    // How many bytes went or came (0: the peer sends no more), or one of the codes above.
    virtual int send(SocketHandle socket, std::span<const uint8_t> bytes) = 0;
    virtual int receive(SocketHandle socket, std::span<uint8_t> bytes) = 0;
    // To broadcastIp: on every interface that is up, unless the game has an address of its own.
    virtual int sendTo(SocketHandle socket, std::span<const uint8_t> bytes,
                       const NetAddress& to) = 0;
    virtual int receiveFrom(SocketHandle socket, std::span<uint8_t> bytes, NetAddress& from) = 0;

    virtual void setBroadcast(SocketHandle socket, bool on) = 0;
    virtual void setNoDelay(SocketHandle socket, bool on) = 0;

    // Replaces what was selected before. No events: none.
    virtual void select(SocketHandle socket, SocketListener& listener, SocketEvents events) = 0;
    virtual void forget(SocketListener& listener) = 0;
    virtual void pump() = 0;

    virtual std::optional<uint32_t> findHost(std::string_view name) = 0;
    // Of the interfaces that are up, without the loopback.
    virtual std::vector<uint32_t> localAddresses() = 0;
};
