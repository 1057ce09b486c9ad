// Files in memory, behind the file hooks of the 3D library.
#pragma once

#include "base/reader.h"
#include "base/text.h"
#include "engine3d/library.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <string>

class MemoryFiles {
public:
    MemoryFiles() {
        objectSetFileHooks({
            .open = [this](std::string_view name, int) -> ObjectFile {
                const auto found = files_.find(name);
                return found == files_.end() ? nullptr : new Open{found->second, 0};
            },
            .close = [](ObjectFile file) { delete static_cast<Open*>(file); },
            .read =
                [](ObjectFile file, void* buffer, int count) {
                    auto& [bytes, at] = *static_cast<Open*>(file);
                    const size_t n = std::min(static_cast<size_t>(count), bytes.size() - at);
                    std::memcpy(buffer, bytes.data() + at, n);
                    at += n;
                    return static_cast<int>(n);
                },
            .seek = {},
            .write =
                [](ObjectFile file, const void* buffer, int count) {
                    Bytes& bytes = static_cast<Open*>(file)->bytes;
                    const auto* from = static_cast<const uint8_t*>(buffer);
                    bytes.insert(bytes.end(), from, from + count);
                    return count;
                },
            .tell = {},
        });
    }
    ~MemoryFiles() { objectSetFileHooks({}); }
    MemoryFiles(const MemoryFiles&) = delete;
    MemoryFiles& operator=(const MemoryFiles&) = delete;

    Bytes& operator[](const std::string& name) { return files_[name]; }
    void put(const std::string& name, Bytes bytes) { files_[name] = std::move(bytes); }
    void put(const std::string& name, const std::string& text) {
        files_[name] = Bytes(text.begin(), text.end());
    }

private:
    struct Open {
        Bytes& bytes;
        size_t at;
    };
    std::map<std::string, Bytes, TextLessNoCase> files_;
};
