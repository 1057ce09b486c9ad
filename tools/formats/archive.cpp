#include "tools/formats/archive.h"

#include <algorithm>
#include <array>
#include <utility>

namespace make {
namespace {

constexpr size_t pieceSize = 16384;

Bytes encodeBlocks(std::span<const uint8_t> data) {
    ByteWriter pen;
    for (size_t at = 0; at < data.size(); at += pieceSize) {
        const auto piece = data.subspan(at, std::min(pieceSize, data.size() - at));
        const Bytes packed = lzssEncode(piece);
        if (packed.size() < piece.size()) {
            pen.u16be(static_cast<uint32_t>(packed.size()));
            pen.bytes(packed);
        } else {
            pen.u16be(0x8000 | static_cast<uint32_t>(piece.size()));
            pen.bytes(piece);
        }
    }
    return std::move(pen.data);
}

}  // namespace

Bytes lzssEncode(std::span<const uint8_t> data) {
    constexpr size_t ring = 4096, shortest = 3, longest = 18, firstPosition = 4078;
    constexpr int patience = 12;  // how many earlier places of the same three bytes are tried

    std::vector<int32_t> previous(data.size(), -1);
    std::vector<int32_t> latest(1 << 15, -1);
    const auto hash = [&](size_t at) {
        return ((data[at] << 10) ^ (data[at + 1] << 5) ^ data[at + 2]) & 0x7FFF;
    };

    Bytes out;
    size_t flagsAt = 0;
    int items = 0;
    const auto item = [&](bool literal) {
        if (items % 8 == 0) {
            flagsAt = out.size();
            out.push_back(0);
        }
        if (literal) out[flagsAt] |= static_cast<uint8_t>(1 << (items % 8));
        items++;
    };

    size_t at = 0;
    while (at < data.size()) {
        size_t length = 0, from = 0;
        const size_t limit = std::min(longest, data.size() - at);
        if (limit >= shortest) {
            int tries = patience;
            for (int32_t place = latest[hash(at)]; place >= 0 && tries-- > 0;
                 place = previous[place]) {
                if (at - place >= ring) break;
                size_t same = 0;
                while (same < limit && data[place + same] == data[at + same]) same++;
                if (same > length) length = same, from = place;
                if (length == limit) break;
            }
        }
        const size_t step = length >= shortest ? length : 1;
        if (length >= shortest) {
            const size_t position = (from + firstPosition) % ring;
            item(false);
            out.push_back(static_cast<uint8_t>(position));
            out.push_back(static_cast<uint8_t>((position >> 4 & 0xF0) | (length - shortest)));
        } else {
            item(true);
            out.push_back(data[at]);
        }
        for (const size_t next = at + step; at < next; at++) {
            if (at + shortest > data.size()) continue;
            previous[at] = std::exchange(latest[hash(at)], static_cast<int32_t>(at));
        }
    }
    return out;
}

Bytes packAssocList(const AssocEntries& entries, size_t dataSize) {
    const auto count = static_cast<uint32_t>(entries.size());
    ByteWriter pen;
    pen.u32be(count);
    pen.u32be(count);  // room for so many
    pen.u32be(static_cast<uint32_t>(dataSize));
    pen.u32be(0);
    for (const auto& [key, data] : entries) {
        pen.u8(static_cast<uint8_t>(key.size()));
        pen.text(key);
        pen.bytes(data);
    }
    return std::move(pen.data);
}

bool Archive::add(std::string_view path, Bytes data, Storage storage) {
    std::string name = textUpper(path);
    std::ranges::replace(name, '/', '\\');
    const size_t slash = name.rfind('\\');
    const std::string folder = slash == std::string::npos ? "" : name.substr(0, slash);
    const std::string file = slash == std::string::npos ? name : name.substr(slash + 1);
    if (file.empty() || file.size() > 255 || folder.size() > 255) return false;
    if (name.find('\n') != std::string::npos) return false;

    // Listings of a folder show the folders in it, so those above need an entry of their own.
    for (size_t end = folder.find('\\'); end != std::string::npos;
         end = folder.find('\\', end + 1)) {
        folders[folder.substr(0, end)];
    }
    const size_t size = data.size();
    switch (storage) {
        case Storage::unmarked:
        case Storage::lzss:
            data = lzssEncode(data);
            break;
        case Storage::blocks:
            data = encodeBlocks(data);
            break;
        case Storage::stored:
            break;
    }
    folders[folder].insert_or_assign(file, Entry{std::move(data), storage, size});
    return true;
}

Bytes Archive::pack() const {
    constexpr size_t listHead = 16, recordSize = 16;

    AssocEntries names;
    size_t offset = listHead;
    for (const auto& [name, files] : folders) {
        names[name];
        offset += 1 + name.size() + listHead;
        for (const auto& [file, entry] : files) offset += 1 + file.size() + recordSize;
    }

    ByteWriter pen;
    pen.bytes(packAssocList(names, 0));
    for (const auto& [name, files] : folders) {
        AssocEntries records;
        for (const auto& [file, entry] : files) {
            ByteWriter record;
            record.u32be(static_cast<uint32_t>(entry.storage));
            record.u32be(static_cast<uint32_t>(offset));
            record.u32be(static_cast<uint32_t>(entry.size));
            record.u32be(static_cast<uint32_t>(entry.stored.size()));
            records[file] = std::move(record.data);
            offset += entry.stored.size();
        }
        pen.bytes(packAssocList(records, recordSize));
    }
    for (const auto& [name, files] : folders) {
        for (const auto& [file, entry] : files) pen.bytes(entry.stored);
    }
    return std::move(pen.data);
}

}  // namespace make
