#include "game/zrnet/link/packetsocks.h"

#include <algorithm>

namespace {

constexpr uint32_t keepaliveMs = 5000, finishMs = 5000;
constexpr size_t longestFrame = Packet::headerSize + Packet::longestPayload;
constexpr size_t longestDatagram = 4096;
constexpr int backlog = 16;  // all others may call at once when a game starts

SockAddress addressOf(const NetAddress& address) {
    return {.type = NetProtocol::ip, .ipAddress = address.ip, .ipPort = address.port};
}

void append(std::vector<uint8_t>& to, std::span<const uint8_t> bytes) {
    to.insert(to.end(), bytes.begin(), bytes.end());
}

void dropFront(std::vector<uint8_t>& bytes, size_t count) {
    bytes.erase(bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(count));
}

}  // namespace

// --- Streams

PacketSockStream::PacketSockStream(SockManager& owner, NetProtocol protocol, SocketHandle accepted,
                                   const SockAddress& peer)
    : Sock(owner, protocol) {
    handle_ = accepted;
    address_ = peer;
    PacketSockStream::OnConnect();
}

SockResult PacketSockStream::ConnectNonBlocking(const SockAddress& address) {
    if (address.IsEmpty()) return SockResult::emptyAddress;
    if (!Open(SocketKind::stream)) return SockResult::socketFailed;
    address_ = address;
    if (Sockets::get().connect(handle_, {address.ipAddress, address.ipPort}, false) ==
        ConnectState::failed) {
        Close();
        return SockResult::connectFailed;
    }
    state_ = SockState::connecting;
    Select({SocketEvent::connect, SocketEvent::close});
    return SockResult::ok;
}

void PacketSockStream::OnConnect() {
    state_ = SockState::connected;
    Sockets::get().setNoDelay(handle_, true);
    lastSend_ = owner_.now();
    OnWrite();
    if (connectHandler) connectHandler(*this);
}

void PacketSockStream::selectTraffic() {
    SocketEvents events{SocketEvent::read, SocketEvent::close};
    if (!queue_.empty()) events.set(SocketEvent::write);
    Select(events);
}

void PacketSockStream::Send(const Packet& packet) {
    if (packet.LostAField() || dead() || finishing_ || state_ == SockState::shutDown) return;
    if (queue_.size() + packet.GetFrame().size() > mostQueuedBytes) return Fail();
    lastSend_ = owner_.now();
    const bool wasEmpty = queue_.empty();
    append(queue_, packet.GetFrame());
    if (wasEmpty) OnWrite();
}

void PacketSockStream::OnWrite() {
    if (state_ != SockState::connected) return;
    while (!queue_.empty()) {
        const int count = Sockets::get().send(handle_, queue_);
        if (count == socketError) {
            // The peer has gone. His last words may be unread, and their end closes the stream.
            Sockets::get().shutdown(handle_, SocketDirection::send);
            return stopSending();
        }
        if (count <= 0) break;
        dropFront(queue_, static_cast<size_t>(count));
    }
    selectTraffic();
    if (!finishing_ || !queue_.empty()) return;
    lastSend_ = owner_.now();
    if (Shutdown(false, true) != SockResult::ok) Fail();
}

SockResult PacketSockStream::Shutdown(bool receive, bool send) {
    const auto direction = !send     ? SocketDirection::receive
                           : receive ? SocketDirection::both
                                     : SocketDirection::send;
    if (dead() || !Sockets::get().shutdown(handle_, direction)) return SockResult::shutdownFailed;
    stopSending();
    return SockResult::ok;
}

void PacketSockStream::stopSending() {
    state_ = SockState::shutDown;
    queue_.clear();
    selectTraffic();
}

void PacketSockStream::Finish() {
    deathHook = nullptr;
    packetHandler = nullptr;
    finishing_ = true;
    OnWrite();
}

void PacketSockStream::OnRead() {
    if (state_ != SockState::connected && state_ != SockState::shutDown) return;
    uint8_t bytes[longestFrame];
    const int count = Sockets::get().receive(handle_, bytes);
    if (count == socketError) return OnClose();
    if (count <= 0) return;
    append(received_, std::span(bytes, static_cast<size_t>(count)));
    parseInput();
}

void PacketSockStream::OnClose() {
    // When a handler has polled the input, the peer's last frames may still wait behind its own.
    const Ref<PacketSockStream> self(this);
    parseInput();
    if (self) Fail();
}

void PacketSockStream::parseInput() {
    const Ref<PacketSockStream> self(this);
    while (self && !dead() && received_.size() - parsed_ >= Packet::headerSize) {
        const auto rest = std::span(received_).subspan(parsed_);
        const size_t size = Packet::FrameSize(rest);
        if (size > longestFrame) return Fail();
        if (size > rest.size()) return;
        Packet packet = Packet::LoadFrame(rest.first(size));
        // Behind the mark first: the handler may poll the input, which parses on.
        parsed_ += size;
        if (parsed_ > received_.size() / 2) dropFront(received_, std::exchange(parsed_, 0));
        if (packet.GetCode() != NetMessage::keepalive && packetHandler)
            packetHandler(*this, packet);
    }
}

void PacketSockStream::Keep(const Packet& packet) {
    if (kept_.size() + packet.GetFrame().size() > mostQueuedBytes) return Fail();
    append(kept_, packet.GetFrame());
}

void PacketSockStream::HandOverKept() {
    append(kept_, std::span(received_).subspan(std::exchange(parsed_, 0)));
    received_ = std::exchange(kept_, {});
    parseInput();
}

void PacketSockStream::CatchUp() {
    OnWrite();
    OnRead();
}

void PacketSockStream::Tick() {
    const uint32_t idle = owner_.now() - lastSend_;
    if (state_ == SockState::connected && queue_.empty() && idle > keepaliveMs)
        Send(Packet(NetMessage::keepalive));
    else if (state_ == SockState::shutDown && finishing_ && idle >= finishMs)
        Fail();
}

// --- Groups

void PacketSockGroupStream::Add(PacketSockStream& stream) {
    std::erase_if(members_, [](const auto& member) { return !member; });
    if (!Contains(stream)) members_.emplace_back(&stream);
}

void PacketSockGroupStream::Remove(const PacketSockStream& stream) {
    std::erase(members_, &stream);
}

bool PacketSockGroupStream::Contains(const PacketSockStream& stream) const {
    return std::ranges::any_of(members_, [&](const auto& member) { return member == &stream; });
}

std::vector<PacketSockStream*> PacketSockGroupStream::Live() const {
    std::vector<PacketSockStream*> live;
    for (const auto& member : members_)
        if (member && !member->dead()) live.push_back(member.get());
    return live;
}

PacketSockStream* PacketSockGroupStream::FindBySlot(int slot) const {
    for (const auto& member : members_)
        if (member && !member->dead() && member->slot == slot) return member.get();
    return nullptr;
}

void PacketSockGroupStream::FailAll() {
    for (PacketSockStream* member : Live()) member->Fail();
}

void PacketSockGroupStream::FailAllQuietly() {
    for (const auto& member : members_)
        if (member) member->FailQuietly();
}

// --- The listener

SockResult PacketSockListenStream::Listen(uint16_t port) {
    if (const auto bound = Bind(port, SocketKind::stream); bound != SockResult::ok) return bound;
    if (!Sockets::get().listen(handle_, backlog)) {
        Close();
        return SockResult::listenFailed;
    }
    state_ = SockState::listening;
    Select(SocketEvent::accept);
    return SockResult::ok;
}

void PacketSockListenStream::OnRead() {
    NetAddress peer;
    for (int i = 0; i < backlog; ++i) {
        const SocketHandle accepted = Sockets::get().accept(handle_, peer);
        if (accepted == noSocket) return;
        auto& stream = owner_.Create<PacketSockStream>(protocol_, accepted, addressOf(peer));
        if (acceptHandler) acceptHandler(stream);
    }
}

// --- Datagrams

SockResult PacketSockDGRAM::BindDatagram(uint16_t port) {
    if (const auto bound = Bind(port, SocketKind::datagram); bound != SockResult::ok) return bound;
    Sockets::get().setBroadcast(handle_, true);
    Select(SocketEvent::read);
    return SockResult::ok;
}

void PacketSockDGRAM::SendBroadcast(uint16_t port, const Packet& packet) {
    if (!packet.LostAField())
        Sockets::get().sendTo(handle_, packet.GetFrame(), {broadcastIp, port});
}

void PacketSockDGRAM::OnRead() {
    uint8_t bytes[longestDatagram];
    NetAddress from;
    const int count = Sockets::get().receiveFrom(handle_, bytes, from);
    if (count <= static_cast<int>(Packet::headerSize)) return;
    const std::span frame(bytes, static_cast<size_t>(count));
    if (Packet::FrameSize(frame) != frame.size() || !datagramHandler) return;
    Packet packet = Packet::LoadFrame(frame);
    datagramHandler(addressOf(from), packet);
}
