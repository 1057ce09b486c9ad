// Files by the names that the game gives them: backslashes or slashes, letters in any case.
//
// The game believes in one folder, its program folder. It is made of two: the user's folder, which
// takes all that the game writes and is read first, over the data folder, which is only read.
// Names are relative to it or begin with programFolder(). A name that would leave it finds
// nothing, unless it lies in a folder that the player's configuration named (allowFolder).
//
// A file that is written replaces the old one only when it is closed without a failure.
#pragma once

#include "platform/device.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The real place of a file or folder. Only the path mapper makes one, so that no name is mapped
// twice and none past it.
class ResolvedPath {
public:
    ResolvedPath() = default;
    explicit operator bool() const { return !real_.empty(); }
    const std::string& real() const { return real_; }

private:
    friend class FolderFiles;
    explicit ResolvedPath(std::string path) : real_(std::move(path)) {}
    std::string real_;
};

enum class SeekFrom { start, current, end };

class FileStream {
public:
    virtual ~FileStream() = default;  // without a close, a file that was written stays as it was

    virtual size_t read(void* to, size_t count) = 0;           // how many bytes came
    virtual int getByte() = 0;                                 // -1 at the end
    virtual int ungetByte(int byte) = 0;                       // the byte, or -1
    virtual size_t write(const void* from, size_t count) = 0;  // how many bytes went
    [[nodiscard]] virtual bool flush() = 0;
    virtual bool seek(int64_t offset, SeekFrom from) = 0;
    virtual int64_t tell() = 0;
    virtual int64_t length() = 0;
    virtual bool atEnd() = 0;  // a read has met the end, as feof tells it
    // False when anything could not be written; the old file is still there then.
    [[nodiscard]] virtual bool close() = 0;
};

struct FileInfo {
    bool folder = false;
    uint64_t size = 0;
    int64_t changed = 0;  // nanoseconds of the calendar
};

class Files : public MachineDevice<Files> {
public:
    static Files& real();
    virtual ~Files() = default;

    // What is there under this name, for reading; and where such a file is or would be written.
    virtual ResolvedPath find(std::string_view name) = 0;
    virtual ResolvedPath place(std::string_view name) = 0;

    // Modes as for fopen: "r", "w", "a", each with "+", "b" and "t" in any order. Without "b" a
    // CR LF pair is read as one LF. Null when the file is not there or can't be made.
    virtual std::unique_ptr<FileStream> open(std::string_view name, std::string_view mode) = 0;
    // A file that grows under its own name, for logs, which must survive a crash.
    virtual std::unique_ptr<FileStream> openLog(std::string_view name, bool append) = 0;

    virtual std::optional<FileInfo> info(std::string_view name) = 0;
    [[nodiscard]] virtual bool remove(std::string_view name) = 0;  // only what the game has written
    [[nodiscard]] virtual bool rename(std::string_view from, std::string_view to) = 0;
    [[nodiscard]] virtual bool makeFolder(std::string_view name) = 0;  // true when it was there

    // Bare names, sorted without regard to case, each once. The last part of a pattern may hold
    // "*" and "?"; "*.*" and "*" mean everything.
    virtual std::vector<std::string> listFiles(std::string_view pattern) = 0;
    virtual std::vector<std::string> listFolders(std::string_view folder) = 0;

    virtual std::optional<uint64_t> freeSpace(std::string_view name) = 0;
    // The label of the disc or volume that holds this name: the name of the folder that a drive of
    // the player's list (setting "drives") stands for at the moment.
    virtual std::optional<std::string> volumeLabel(std::string_view name) = 0;

    // Makes a folder that the player's configuration names reachable, by the text given there.
    virtual void allowFolder(std::string_view configured) = 0;

    // The program folder as the game writes it, with a drive and without a last separator.
    static std::string_view programFolder() { return "C:\\DROMERY"; }
    // The user's folder itself, where the instance lock and the display settings are.
    virtual std::string userRoot() = 0;
    virtual std::string dataFolder() { return {}; }  // for messages to the player
};

// The real form, over any two folders. Tests make one over temporary folders.
class FolderFiles : public Files {
public:
    struct Folders {
        std::string userRoot;  // holds the settings, and a part for each data folder
        std::string user;      // this data folder's part
        std::string data;
    };
    explicit FolderFiles(Folders folders);
    // From VARKESH_USER and VARKESH_DATA, else the usual places.
    static Folders usualFolders();

    ResolvedPath find(std::string_view name) override;
    ResolvedPath place(std::string_view name) override;
    std::unique_ptr<FileStream> open(std::string_view name, std::string_view mode) override;
    std::unique_ptr<FileStream> openLog(std::string_view name, bool append) override;
    std::optional<FileInfo> info(std::string_view name) override;
    [[nodiscard]] bool remove(std::string_view name) override;
    [[nodiscard]] bool rename(std::string_view from, std::string_view to) override;
    [[nodiscard]] bool makeFolder(std::string_view name) override;
    std::vector<std::string> listFiles(std::string_view pattern) override;
    std::vector<std::string> listFolders(std::string_view folder) override;
    std::optional<uint64_t> freeSpace(std::string_view name) override;
    std::optional<std::string> volumeLabel(std::string_view name) override;
    void allowFolder(std::string_view configured) override;
    std::string userRoot() override { return folders_.userRoot; }
    std::string dataFolder() override { return folders_.data; }

private:
    // A name's roots in reading order, and what is left of it below them.
    struct Mapped {
        std::vector<std::string> roots;
        std::vector<std::string> parts;
        bool allowed;  // in a folder that the configuration names
    };
    std::optional<Mapped> map(std::string_view name) const;
    std::string realFolder(const std::vector<std::string>& configured) const;
    std::vector<std::string> list(std::string_view folder, std::string_view pattern, bool folders);

    Folders folders_;
    std::vector<std::vector<std::string>> allowed_;  // the parts of the texts in the configuration
    int parts_ = 0;  // files written so far, for the names of unfinished ones
};
