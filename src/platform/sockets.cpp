#include "platform/sockets.h"

#include "platform/settings.h"
#include "platform/sockettable.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

SocketListener::~SocketListener() { Sockets::get().forget(*this); }

namespace {

constexpr int connectMilliseconds = 5000;
constexpr int unansweredMilliseconds = 60000;  // until a pulled cable is noticed
// The system waits twice as long after each attempt to reach a silent peer. Since Linux 6.15 this
// can have a limit, so that a line that is good again is noticed soon.
constexpr int longestWaitOption = 44;  // TCP_RTO_MAX_MS
constexpr int longestWaitMilliseconds = 5000;
constexpr std::chrono::seconds lingerTime{5};
constexpr size_t mostLingering = 64;

sockaddr_in toSystem(const NetAddress& address) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_addr.s_addr = htonl(address.ip);
    result.sin_port = htons(address.port);
    return result;
}
NetAddress fromSystem(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}
const sockaddr* plain(const sockaddr_in& address) {
    return reinterpret_cast<const sockaddr*>(&address);
}

void setOption(int file, int level, int option, int value) {
    setsockopt(file, level, option, &value, sizeof value);
}

bool isLoopback(uint32_t ip) { return ip >> 24 == 127; }

// The address that the player gave this game, or any.
uint32_t ownAddress() {
    const char* environment = std::getenv("VARKESH_ADDRESS");
    const std::string text = environment ? environment : settingsText("address").value_or("");
    in_addr address{};
    return inet_pton(AF_INET, text.c_str(), &address) == 1 ? ntohl(address.s_addr) : 0;
}

// Of the interfaces that are up, without the loopback: their own addresses, or those for
// broadcasts.
std::vector<uint32_t> interfaceAddresses(bool broadcast) {
    std::vector<uint32_t> result;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return result;
    for (const ifaddrs* one = first; one; one = one->ifa_next) {
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET) continue;
        if (!(one->ifa_flags & IFF_UP) || (one->ifa_flags & IFF_LOOPBACK)) continue;
        if (broadcast && !((one->ifa_flags & IFF_BROADCAST) && one->ifa_broadaddr)) continue;
        const sockaddr* address = broadcast ? one->ifa_broadaddr : one->ifa_addr;
        result.push_back(fromSystem(*reinterpret_cast<const sockaddr_in*>(address)).ip);
    }
    freeifaddrs(first);
    return result;
}

struct Socket : SelectedSocket {
    int file = -1;
    int broadcasts = -1;
    SocketKind kind = SocketKind::stream;
    bool bound = false;
};

class SystemSockets : public SocketTable<Socket> {
public:
    SocketHandle open(SocketFamily family, SocketKind kind) override {
        if (family != SocketFamily::ip) return noSocket;
        return add(newFile(kind), kind);
    }

    void close(SocketHandle handle) override {
        const auto found = sockets_.find(handle);
        if (found == sockets_.end()) return;
        closeGently(found->second);
        if (found->second.broadcasts >= 0) ::close(found->second.broadcasts);
        sockets_.erase(found);
    }

    bool bind(SocketHandle handle, uint16_t port) override {
        Socket* socket = find(handle);
        if (!socket) return false;
        const uint32_t own = ownAddress();
        const sockaddr_in address = toSystem({own, port});
        setOption(socket->file, SOL_SOCKET, SO_REUSEADDR, 1);
        if (::bind(socket->file, plain(address), sizeof address) != 0) return false;
        socket->bound = true;
        if (own == 0 || socket->kind != SocketKind::datagram) return true;
        // A socket with an address of its own hears no broadcasts; a second one does.
        const sockaddr_in all = toSystem({broadcastFrom(own), port});
        socket->broadcasts = newFile(SocketKind::datagram);
        setOption(socket->broadcasts, SOL_SOCKET, SO_REUSEADDR, 1);
        if (::bind(socket->broadcasts, plain(all), sizeof all) != 0)
            ::close(std::exchange(socket->broadcasts, -1));
        return true;
    }

    bool listen(SocketHandle handle, int backlog) override {
        const Socket* socket = find(handle);
        return socket && ::listen(socket->file, backlog) == 0;
    }

    SocketHandle accept(SocketHandle handle, NetAddress& peer) override {
        const Socket* socket = find(handle);
        if (!socket) return noSocket;
        sockaddr_in address{};
        socklen_t size = sizeof address;
        const int file = accept4(socket->file, reinterpret_cast<sockaddr*>(&address), &size,
                                 SOCK_NONBLOCK | SOCK_CLOEXEC);
        peer = fromSystem(address);
        return add(file, SocketKind::stream);
    }

    ConnectState connect(SocketHandle handle, const NetAddress& to, bool wait) override {
        Socket* socket = find(handle);
        if (!socket) return ConnectState::failed;
        if (const uint32_t own = ownAddress(); own != 0 && !std::exchange(socket->bound, true)) {
            const sockaddr_in from = toSystem({own, 0});
            if (::bind(socket->file, plain(from), sizeof from) != 0) return ConnectState::failed;
        }
        // A host that doesn't answer is given up after 15 seconds, not after two minutes.
        setOption(socket->file, IPPROTO_TCP, TCP_SYNCNT, 3);
        const sockaddr_in address = toSystem(to);
        if (::connect(socket->file, plain(address), sizeof address) == 0)
            return ConnectState::connected;
        if (errno != EINPROGRESS) return ConnectState::failed;
        if (!wait) return ConnectState::pending;
        pollfd waiting{socket->file, POLLOUT, 0};
        const bool ended = ::poll(&waiting, 1, connectMilliseconds) == 1;
        return ended && errorOf(*socket) == 0 ? ConnectState::connected : ConnectState::failed;
    }

    bool shutdown(SocketHandle handle, SocketDirection direction) override {
        constexpr int how[] = {SHUT_RD, SHUT_WR, SHUT_RDWR};
        const Socket* socket = find(handle);
        return socket && ::shutdown(socket->file, how[static_cast<int>(direction)]) == 0;
    }

    int send(SocketHandle handle, std::span<const uint8_t> bytes) override {
        const Socket* socket = find(handle);
        if (!socket) return socketError;
        return result(::send(socket->file, bytes.data(), bytes.size(), MSG_NOSIGNAL));
    }
    int receive(SocketHandle handle, std::span<uint8_t> bytes) override {
        const Socket* socket = find(handle);
        if (!socket) return socketError;
        return result(recv(socket->file, bytes.data(), bytes.size(), 0));
    }
    int sendTo(SocketHandle handle, std::span<const uint8_t> bytes, const NetAddress& to) override {
        const Socket* socket = find(handle);
        if (!socket) return socketError;
        int best = socketError;
        for (const uint32_t ip : to.ip == broadcastIp ? broadcastTargets() : std::vector{to.ip}) {
            const sockaddr_in address = toSystem({ip, to.port});
            best = std::max(best, result(sendto(socket->file, bytes.data(), bytes.size(),
                                                MSG_NOSIGNAL, plain(address), sizeof address)));
        }
        return best;
    }
    int receiveFrom(SocketHandle handle, std::span<uint8_t> bytes, NetAddress& from) override {
        const Socket* socket = find(handle);
        if (!socket) return socketError;
        int count = receiveDatagram(socket->file, bytes, from);
        if (count < 0 && socket->broadcasts >= 0)
            count = receiveDatagram(socket->broadcasts, bytes, from);
        return count;
    }

    void setBroadcast(SocketHandle handle, bool on) override {
        if (const Socket* socket = find(handle))
            setOption(socket->file, SOL_SOCKET, SO_BROADCAST, on);
    }
    void setNoDelay(SocketHandle handle, bool on) override {
        if (const Socket* socket = find(handle))
            setOption(socket->file, IPPROTO_TCP, TCP_NODELAY, on);
    }

    void pump() override {
        std::erase_if(lingering_, hasEnded);
        std::vector<pollfd> files;
        std::vector<SocketHandle> handles;
        for (const auto& [handle, socket] : sockets_) {
            if (!socket.listener || !socket.wanted) continue;
            short events = 0;
            if (socket.wanted.hasAny({SocketEvent::read, SocketEvent::accept, SocketEvent::close}))
                events |= POLLIN;
            if (socket.wanted.hasAny({SocketEvent::write, SocketEvent::connect})) events |= POLLOUT;
            for (const int file : {socket.file, socket.broadcasts}) {
                if (file < 0) continue;
                files.push_back({file, events, 0});
                handles.push_back(handle);
            }
        }
        if (files.empty() || ::poll(files.data(), files.size(), 0) <= 0) return;
        // A listener may close any socket, so each is looked up again for each event.
        for (size_t i = 0; i < files.size(); ++i)
            if (files[i].revents != 0) tellWhatHappened(handles[i], files[i].revents);
    }

    std::optional<uint32_t> findHost(std::string_view name) override {
        if (isLoopback(ownAddress()))
            return name == "localhost" ? std::optional<uint32_t>(INADDR_LOOPBACK) : std::nullopt;
        addrinfo wanted{}, *found = nullptr;
        wanted.ai_family = AF_INET;
        if (getaddrinfo(std::string(name).c_str(), nullptr, &wanted, &found) != 0) return {};
        const uint32_t ip = fromSystem(*reinterpret_cast<sockaddr_in*>(found->ai_addr)).ip;
        freeaddrinfo(found);
        return ip;
    }

    std::vector<uint32_t> localAddresses() override { return interfaceAddresses(false); }

private:
    // Closing with unread bytes would reset the connection, and the peer could lose what was sent
    // last. So a closed stream is read to its end first.
    struct Lingering {
        int file;
        std::chrono::steady_clock::time_point until;
    };
    void closeGently(const Socket& socket) {
        const Lingering closed{socket.file, std::chrono::steady_clock::now() + lingerTime};
        if (socket.kind != SocketKind::stream || lingering_.size() >= mostLingering ||
            ::shutdown(socket.file, SHUT_WR) != 0)
            ::close(socket.file);
        else if (!hasEnded(closed))
            lingering_.push_back(closed);
    }
    // Closes the file when it has.
    static bool hasEnded(const Lingering& stream) {
        uint8_t unread[65536];
        const int count = result(recv(stream.file, unread, sizeof unread, 0));
        const bool open = count > 0 || count == socketWouldBlock;
        if (open && std::chrono::steady_clock::now() < stream.until) return false;
        ::close(stream.file);
        return true;
    }

    static int newFile(SocketKind kind) {
        const int type = kind == SocketKind::stream ? SOCK_STREAM : SOCK_DGRAM;
        return socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    }
    // Games with addresses in the loopback's net are alone among themselves.
    static uint32_t broadcastFrom(uint32_t own) {
        return isLoopback(own) ? 0x7FFFFFFF : broadcastIp;
    }
    // broadcastIp itself leaves by the default route only.
    static std::vector<uint32_t> broadcastTargets() {
        const uint32_t own = ownAddress();
        auto targets = own == 0 ? interfaceAddresses(true) : std::vector<uint32_t>();
        if (targets.empty()) targets.push_back(broadcastFrom(own));
        return targets;
    }
    static int result(ssize_t count) {
        if (count >= 0) return static_cast<int>(count);
        return errno == EAGAIN || errno == EINTR ? socketWouldBlock : socketError;
    }
    static int errorOf(const Socket& socket) {
        int error = 0;
        socklen_t size = sizeof error;
        return getsockopt(socket.file, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
    }
    static int receiveDatagram(int file, std::span<uint8_t> bytes, NetAddress& from) {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        const int count = result(recvfrom(file, bytes.data(), bytes.size(), 0,
                                          reinterpret_cast<sockaddr*>(&address), &size));
        if (count >= 0) from = fromSystem(address);
        return count;
    }

    SocketHandle add(int file, SocketKind kind) {
        if (file < 0) return noSocket;
        if (kind == SocketKind::stream) {
            setOption(file, IPPROTO_TCP, TCP_USER_TIMEOUT, unansweredMilliseconds);
            setOption(file, IPPROTO_TCP, longestWaitOption, longestWaitMilliseconds);
        }
        Socket& added = sockets_[++lastHandle_];
        added.file = file;
        added.kind = kind;
        return lastHandle_;
    }

    void tellWhatHappened(SocketHandle handle, short happened) {
        const Socket* socket = find(handle);
        if (!socket) return;
        if (socket->wanted.has(SocketEvent::connect)) {
            if (happened & (POLLOUT | POLLERR | POLLHUP))
                tell(handle, SocketEvent::connect, errorOf(*socket) != 0);
            return;
        }
        if (happened & POLLOUT) tell(handle, SocketEvent::write);
        if (!(happened & (POLLIN | POLLHUP | POLLERR))) return;
        tell(handle, SocketEvent::accept);
        socket = find(handle);
        if (!socket) return;
        uint8_t next;
        const bool isStream = socket->kind == SocketKind::stream;
        const int waiting = isStream && !socket->wanted.has(SocketEvent::accept)
                                ? result(recv(socket->file, &next, 1, MSG_PEEK))
                                : 1;
        if (waiting > 0)
            tell(handle, SocketEvent::read);
        else if (waiting != socketWouldBlock)
            tell(handle, SocketEvent::close, waiting == socketError);
    }

    std::vector<Lingering> lingering_;
};

}  // namespace

Sockets& Sockets::real() {
    static SystemSockets& sockets = *new SystemSockets;
    return sockets;
}
