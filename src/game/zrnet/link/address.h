// The address of a machine and a port on it, for either of the two protocols that peers know.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

enum class NetProtocol : uint8_t { none, ip, ipx };

struct SockAddress {
    NetProtocol type = NetProtocol::none;
    uint32_t ipAddress = 0;  // 10.0.0.1 is 0x0A000001
    uint16_t ipPort = 0;
    std::array<uint8_t, 4> ipxNetwork{};
    std::array<uint8_t, 6> ipxNode{};
    uint16_t ipxSocket = 0;

    uint16_t Port() const { return type == NetProtocol::ipx ? ipxSocket : ipPort; }
    void SetPort(uint16_t port) { (type == NetProtocol::ipx ? ipxSocket : ipPort) = port; }
    bool IsEmpty() const { return Port() == 0; }
    bool Equals(const SockAddress& other) const;

    std::string Format() const;
    // Numbers with dots, or the name of a host. The port stays.
    [[nodiscard]] bool Parse(std::string_view text);
};
