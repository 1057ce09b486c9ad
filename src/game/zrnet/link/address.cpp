#include "game/zrnet/link/address.h"

#include "base/text.h"
#include "game/text/langstring.h"
#include "platform/sockets.h"

#include <algorithm>

namespace {

// Of more than four numbers the last four count.
std::optional<uint32_t> dottedQuad(std::string_view text) {
    const auto parts = textSplit(text, '.');
    if (parts.size() < 4) return {};
    uint32_t ip = 0;
    for (const std::string_view part : parts) {
        const bool digits = std::ranges::all_of(part, [](char c) { return c >= '0' && c <= '9'; });
        if (!digits || part.empty() || part.size() > 3 || textLeadingInt(part) > 255) return {};
        ip = ip << 8 | static_cast<uint32_t>(textLeadingInt(part));
    }
    return ip;
}

std::string hexadecimal(std::span<const uint8_t> bytes) {
    std::string text;
    for (const uint8_t byte : bytes) text += textFormat("%02X", byte);
    return text;
}

}  // namespace

bool SockAddress::Equals(const SockAddress& other) const {
    if (type != other.type || Port() != other.Port()) return false;
    if (type == NetProtocol::ipx) return ipxNetwork == other.ipxNetwork && ipxNode == other.ipxNode;
    return ipAddress == other.ipAddress;
}

std::string SockAddress::Format() const {
    if (type == NetProtocol::ip)
        return textFormat(langTranslate("%d.%d.%d.%d port %d"), ipAddress >> 24,
                          ipAddress >> 16 & 255, ipAddress >> 8 & 255, ipAddress & 255, ipPort);
    if (type == NetProtocol::ipx)
        return textFormat("%s:%s port %d", hexadecimal(ipxNetwork).c_str(),
                          hexadecimal(ipxNode).c_str(), ipxSocket);
    return langTranslate("No protocol");
}

bool SockAddress::Parse(std::string_view text) {
    type = NetProtocol::ip;
    auto ip = dottedQuad(text);
    if (!ip && !text.empty()) ip = Sockets::get().findHost(text);
    if (ip) ipAddress = *ip;
    return ip.has_value();
}
