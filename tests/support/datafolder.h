// A data folder and a user's folder of a test's own, which the game takes for the player's.
//
//     DataFolder folder;
//     folder.put("ships/base.txt", "a file");
//     folder.written("options.cfg");  // what the game has made of it
#pragma once

#include "base/reader.h"
#include "platform/files.h"
#include "Wbx/database.h"

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>
#include <string>
#include <string_view>

class DataFolder {
public:
    DataFolder()
        : root_(makeRoot()),
          files_({root_ / "player", root_ / "player/user", root_ / "data"}),
          installed_(files_) {}
    ~DataFolder() { std::filesystem::remove_all(root_); }
    DataFolder(const DataFolder&) = delete;
    DataFolder& operator=(const DataFolder&) = delete;

    void put(std::string_view name, std::span<const uint8_t> bytes) const {
        const auto path = root_ / "data" / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }
    void put(std::string_view name, std::string_view text) const { put(name, bytesOf(text)); }
    void remove(std::string_view name) const { std::filesystem::remove(root_ / "data" / name); }
    // What the game has written.
    std::string written(std::string_view name) const {
        std::ifstream file(root_ / "player/user" / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    static std::filesystem::path makeRoot() {
        char name[] = "/tmp/dromeryXXXXXX";
        const std::filesystem::path root = mkdtemp(name);
        std::filesystem::create_directories(root / "player/user");
        std::filesystem::create_directories(root / "data");
        return root;
    }

    std::filesystem::path root_;
    FolderFiles files_;
    Installed<Files> installed_;
};

// The same, open as the game's database as long as it is there.
class OpenDataFolder : public DataFolder {
public:
    OpenDataFolder() : database(dbOpen(std::nullopt, "", "")) {}
    ~OpenDataFolder() { dbCloseAll(); }

    DbDatabase* const database;
};
