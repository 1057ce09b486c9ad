#include "base/reader.h"

std::span<const uint8_t> ByteReader::bytes(size_t count) {
    if (count > remaining()) {
        failed_ = true;
        position_ = data_.size();
        return {};
    }
    const auto result = data_.subspan(position_, count);
    position_ += count;
    return result;
}

std::string ByteReader::text(size_t count) { return std::string(textOf(bytes(count))); }

std::string ByteReader::zeroText() {
    const std::string_view rest = textOf(data_.subspan(position_));
    const size_t end = rest.find('\0');
    if (end == std::string_view::npos) {
        failed_ = true;
        position_ = data_.size();
        return {};
    }
    position_ += end + 1;
    return std::string(rest.substr(0, end));
}

void ByteReader::seek(size_t position) {
    failed_ = failed_ || position > data_.size();
    position_ = position > data_.size() ? data_.size() : position;
}

void ByteWriter::bytes(std::span<const uint8_t> more) {
    data.insert(data.end(), more.begin(), more.end());
}
void ByteWriter::text(std::string_view more) { bytes(bytesOf(more)); }

void ByteWriter::number(uint32_t value, size_t size, bool big) {
    zeros(size);
    setNumber(data.size() - size, value, size, big);
}

void ByteWriter::setNumber(size_t position, uint32_t value, size_t size, bool big) {
    for (size_t i = 0; i < size; ++i)
        data.at(position + i) = static_cast<uint8_t>(value >> 8 * (big ? size - 1 - i : i));
}

void ByteWriter::setU32be(size_t position, uint32_t value) { setNumber(position, value, 4, true); }
void ByteWriter::setU32le(size_t position, uint32_t value) { setNumber(position, value, 4, false); }

std::optional<std::string_view> LineReader::next() {
    if (rest_.empty()) return {};
    const size_t end = rest_.find('\n');
    std::string_view line = rest_.substr(0, end);
    rest_.remove_prefix(end == std::string_view::npos ? rest_.size() : end + 1);
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}
