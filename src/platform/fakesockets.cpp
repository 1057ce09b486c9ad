#include "platform/fakesockets.h"

#include <algorithm>

namespace {

// The loopback's addresses lead to the machine that uses them.
uint32_t machineAt(uint32_t ip, uint32_t from) { return ip >> 24 == 127 ? from : ip; }

}  // namespace

void FakeSockets::cut(SocketHandle handle) {
    FakeSocket* socket = find(handle);
    if (!socket) return;
    socket->cut = true;
    if (FakeSocket* peer = find(socket->peer)) peer->cut = true;
}

SocketHandle FakeSockets::open(SocketFamily family, SocketKind kind) {
    if (family != SocketFamily::ip) return noSocket;
    sockets_[++lastHandle_].kind = kind;
    sockets_[lastHandle_].address = {interfaces.at(0), 0};
    return lastHandle_;
}

void FakeSockets::close(SocketHandle handle) {
    shutdown(handle, SocketDirection::both);
    if (const FakeSocket* socket = find(handle))
        for (const SocketHandle unaccepted : socket->waiting) close(unaccepted);
    sockets_.erase(handle);
}

bool FakeSockets::bind(SocketHandle handle, uint16_t port) {
    FakeSocket* socket = find(handle);
    if (!socket) return false;
    const bool taken = std::ranges::any_of(sockets_, [&](const auto& entry) {
        return entry.second.listening && socket->kind == SocketKind::stream &&
               entry.second.address == NetAddress{socket->address.ip, port};
    });
    if (!taken) socket->address.port = port;
    return !taken;
}

bool FakeSockets::listen(SocketHandle handle, int) {
    FakeSocket* socket = find(handle);
    return socket && (socket->listening = true);
}

SocketHandle FakeSockets::accept(SocketHandle handle, NetAddress& peer) {
    FakeSocket* socket = find(handle);
    if (!socket || socket->waiting.empty()) return noSocket;
    const SocketHandle accepted = socket->waiting.front();
    socket->waiting.pop_front();
    if (const FakeSocket* other = find(sockets_[accepted].peer)) peer = other->address;
    return accepted;
}

ConnectState FakeSockets::connect(SocketHandle handle, const NetAddress& to, bool wait) {
    FakeSocket* socket = find(handle);
    if (!socket) return ConnectState::failed;
    const NetAddress target{machineAt(to.ip, socket->address.ip), to.port};
    const std::pair way{socket->address.ip, target.ip};
    const auto host = std::ranges::find_if(sockets_, [&](const auto& entry) {
        return entry.second.listening && entry.second.address == target;
    });
    socket->connecting = !wait;
    socket->stuck = unanswered.contains(way);
    socket->connectFailed =
        refuseConnects || socket->stuck || refused.contains(way) || host == sockets_.end();
    if (!socket->connectFailed) {
        if (socket->address.port == 0) socket->address.port = ++lastPort_;
        const SocketHandle accepted = open(SocketFamily::ip, SocketKind::stream);
        sockets_[accepted].peer = handle;
        sockets_[accepted].address = host->second.address;
        socket->peer = accepted;
        host->second.waiting.push_back(accepted);
    }
    if (!wait) return ConnectState::pending;
    return socket->connectFailed ? ConnectState::failed : ConnectState::connected;
}

bool FakeSockets::shutdown(SocketHandle handle, SocketDirection direction) {
    FakeSocket* socket = find(handle);
    if (!socket) return false;
    FakeSocket* peer = find(socket->peer);
    if (peer && !socket->cut && direction != SocketDirection::receive) peer->peerClosed = true;
    return true;
}

int FakeSockets::send(SocketHandle handle, std::span<const uint8_t> bytes) {
    FakeSocket* socket = find(handle);
    if (!socket) return socketError;
    if (socket->cut) return static_cast<int>(bytes.size());
    FakeSocket* peer = find(socket->peer);
    if (!peer) return socketError;
    const size_t count = std::min(bytes.size(), capacity - std::min(capacity, peer->stream.size()));
    if (count == 0 && !bytes.empty()) return socketWouldBlock;
    peer->stream.insert(peer->stream.end(), bytes.begin(),
                        bytes.begin() + static_cast<ptrdiff_t>(count));
    return static_cast<int>(count);
}

int FakeSockets::receive(SocketHandle handle, std::span<uint8_t> bytes) {
    FakeSocket* socket = find(handle);
    if (!socket) return socketError;
    const auto count = static_cast<ptrdiff_t>(std::min(bytes.size(), socket->stream.size()));
    if (count == 0) return socket->peerClosed ? 0 : socketWouldBlock;
    std::copy_n(socket->stream.begin(), count, bytes.begin());
    socket->stream.erase(socket->stream.begin(), socket->stream.begin() + count);
    return static_cast<int>(count);
}

int FakeSockets::sendTo(SocketHandle handle, std::span<const uint8_t> bytes, const NetAddress& to) {
    const FakeSocket* socket = find(handle);
    if (!socket || (to.ip == broadcastIp && !socket->broadcast)) return socketError;
    const uint32_t machine = machineAt(to.ip, socket->address.ip);
    for (auto& [other, target] : sockets_)
        if (!loseDatagrams && target.kind == SocketKind::datagram &&
            target.address.port == to.port &&
            (to.ip == broadcastIp || target.address.ip == machine))
            target.datagrams.push_back({{bytes.begin(), bytes.end()}, socket->address});
    return static_cast<int>(bytes.size());
}

int FakeSockets::receiveFrom(SocketHandle handle, std::span<uint8_t> bytes, NetAddress& from) {
    FakeSocket* socket = find(handle);
    if (!socket) return socketError;
    if (socket->datagrams.empty()) return socketWouldBlock;
    const FakeSocket::Datagram datagram = std::move(socket->datagrams.front());
    socket->datagrams.pop_front();
    from = datagram.from;
    const size_t count = std::min(bytes.size(), datagram.bytes.size());
    std::copy_n(datagram.bytes.begin(), count, bytes.begin());
    return static_cast<int>(count);
}

void FakeSockets::setBroadcast(SocketHandle handle, bool on) {
    if (FakeSocket* socket = find(handle)) socket->broadcast = on;
}

void FakeSockets::pump() {
    std::vector<SocketHandle> handles;
    for (const auto& [handle, socket] : sockets_)
        if (socket.address.ip == interfaces.at(0) && !socket.stuck) handles.push_back(handle);
    for (const SocketHandle handle : handles) {
        const FakeSocket* socket = find(handle);
        if (!socket) continue;
        if (socket->connecting) {
            tell(handle, SocketEvent::connect, socket->connectFailed);
            if (FakeSocket* same = find(handle)) same->connecting = false;
            continue;
        }
        const FakeSocket* peer = find(socket->peer);
        const bool canWrite = !peer || peer->stream.size() < capacity;
        const bool canRead = !socket->stream.empty() || !socket->datagrams.empty();
        const bool closed = socket->peerClosed && socket->stream.empty();
        if (!socket->waiting.empty()) tell(handle, SocketEvent::accept);
        if (canWrite) tell(handle, SocketEvent::write);
        if (canRead) tell(handle, SocketEvent::read);
        if (closed) tell(handle, SocketEvent::close);
    }
}

std::optional<uint32_t> FakeSockets::findHost(std::string_view name) {
    const auto found = hosts.find(name);
    if (found == hosts.end()) return {};
    return found->second;
}
