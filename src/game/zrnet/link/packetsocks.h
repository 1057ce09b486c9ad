// Sockets that carry whole packets: streams, the listener that accepts them, groups of them, and
// datagrams.
#pragma once

#include "game/zrnet/link/packet.h"
#include "game/zrnet/link/sock.h"

constexpr int noSlot = -1;

// Cuts what arrives into frames, and queues what can't be written yet. An idle stream sends a
// keepalive every five seconds. Silence never ends it: a peer that is loading sends nothing.
class PacketSockStream : public Sock {
public:
    using PacketHandler = void (*)(PacketSockStream&, Packet&);
    static constexpr size_t mostQueuedBytes = 8 << 20;  // beyond that the stream fails

    using Sock::Sock;
    PacketSockStream(SockManager& owner, NetProtocol protocol, SocketHandle accepted,
                     const SockAddress& peer);

    // Ends later, with the connect handler or with the stream's death. Until then Send only queues.
    [[nodiscard]] SockResult ConnectNonBlocking(const SockAddress& address);
    void Send(const Packet& packet);
    size_t QueuedBytes() const { return queue_.size(); }
    SockResult Shutdown(bool receive, bool send);
    // Hears no more, writes what is queued, shuts its sending side and dies quietly a little later.
    void Finish();

    // Keeps a packet until the stream has the handler that it is meant for.
    void Keep(const Packet& packet);
    void HandOverKept();

    int slot = noSlot;  // of the machine at the other end
    PacketHandler packetHandler = nullptr;
    void (*connectHandler)(PacketSockStream&) = nullptr;

private:
    void OnRead() override;
    void OnWrite() override;
    void OnConnect() override;
    void OnClose() override;
    void CatchUp() override;
    void Tick() override;

    void parseInput();
    void selectTraffic();
    void stopSending();

    std::vector<uint8_t> received_, kept_, queue_;
    size_t parsed_ = 0;  // so much of what was received is done with
    uint32_t lastSend_ = 0;
    bool finishing_ = false;
};

// Streams that are addressed together. It doesn't own them, and forgets those that are deleted.
class PacketSockGroupStream {
public:
    void Add(PacketSockStream& stream);
    void Remove(const PacketSockStream& stream);
    void Clear() { members_.clear(); }
    bool Contains(const PacketSockStream& stream) const;

    std::vector<PacketSockStream*> Live() const;   // oldest first
    PacketSockStream* FindBySlot(int slot) const;  // among the live ones
    void FailAll();
    void FailAllQuietly();

private:
    std::vector<Ref<PacketSockStream>> members_;
};

class PacketSockListenStream : public Sock {
public:
    using Sock::Sock;
    [[nodiscard]] SockResult Listen(uint16_t port);

    void (*acceptHandler)(PacketSockStream&) = nullptr;

private:
    void OnRead() override;
};

class PacketSockDGRAM : public Sock {
public:
    using Sock::Sock;
    [[nodiscard]] SockResult BindDatagram(uint16_t port);
    void SendBroadcast(uint16_t port, const Packet& packet);

    void (*datagramHandler)(const SockAddress& from, Packet&) = nullptr;

private:
    void OnRead() override;
};
