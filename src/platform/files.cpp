#include "platform/files.h"

#include "base/log.h"
#include "base/text.h"
#include "platform/diskfile.h"
#include "platform/process.h"
#include "platform/settings.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <dirent.h>
#include <limits.h>
#include <set>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <unordered_map>

namespace {

// Written files carry this end until they are complete; no listing shows them.
constexpr std::string_view partEnd = ".part~";

bool isSeparator(char c) { return c == '\\' || c == '/'; }

// The parts of a path. A path from a root begins with its drive, or with an empty part.
std::vector<std::string> splitPath(std::string_view path) {
    std::vector<std::string> parts;
    if (path.size() >= 2 && path[1] == ':') {
        parts.emplace_back(path.substr(0, 2));
        path.remove_prefix(2);
    } else if (!path.empty() && isSeparator(path[0])) {
        parts.emplace_back();
    }
    while (!path.empty()) {
        const size_t length = std::min(path.find_first_of("\\/"), path.size());
        const std::string_view part = path.substr(0, length);
        if (!part.empty() && part != ".") parts.emplace_back(part);
        path.remove_prefix(std::min(length + 1, path.size()));
    }
    return parts;
}

bool isFromRoot(const std::vector<std::string>& parts) {
    return !parts.empty() && (parts[0].empty() || (parts[0].size() == 2 && parts[0][1] == ':'));
}

bool startsWith(const std::vector<std::string>& parts, const std::vector<std::string>& start) {
    return parts.size() >= start.size() &&
           std::equal(start.begin(), start.end(), parts.begin(),
                      [](const auto& a, const auto& b) { return textEqualNoCase(a, b); });
}

// Takes the "..": nothing when the path would leave where it starts.
std::optional<std::vector<std::string>> withoutParents(std::vector<std::string> parts) {
    std::vector<std::string> result;
    for (std::string& part : parts) {
        if (part != "..") {
            result.push_back(std::move(part));
        } else {
            if (result.empty()) return {};
            result.pop_back();
        }
    }
    return result;
}

// The names in a folder, by their small letters. A folder is read again only after a change, since
// the game asks for a loose file before each look into its archives.
class FolderNames {
public:
    const std::string* find(const std::string& folder, std::string_view name) {
        const Listing* listing = read(folder);
        if (!listing) return nullptr;
        const auto found = listing->names.find(textLower(name));
        return found == listing->names.end() ? nullptr : &found->second;
    }

private:
    struct Listing {
        timespec changed{};
        bool settled = false;
        std::unordered_map<std::string, std::string> names;
    };

    const Listing* read(const std::string& folder) {
        struct stat info {};
        if (stat(folder.c_str(), &info) != 0 || !S_ISDIR(info.st_mode)) {
            listings_.erase(folder);
            return nullptr;
        }
        Listing& listing = listings_[folder];
        if (listing.settled && listing.changed.tv_sec == info.st_mtim.tv_sec &&
            listing.changed.tv_nsec == info.st_mtim.tv_nsec)
            return &listing;
        listing.names.clear();
        listing.changed = info.st_mtim;
        // The folder's time has steps, of up to two seconds: a change right after this reading may
        // not move it.
        timespec now{};
        clock_gettime(CLOCK_REALTIME, &now);
        const double age = static_cast<double>(now.tv_sec - info.st_mtim.tv_sec) +
                           1e-9 * static_cast<double>(now.tv_nsec - info.st_mtim.tv_nsec);
        listing.settled = age > 2.5;
        if (DIR* directory = opendir(folder.c_str())) {
            while (const dirent* entry = readdir(directory)) {
                const std::string name = entry->d_name;
                const auto [place, isNew] = listing.names.emplace(textLower(name), name);
                // Of two names that differ only in case, always the same one.
                if (!isNew && name < place->second) place->second = name;
            }
            closedir(directory);
        }
        return &listing;
    }

    std::unordered_map<std::string, Listing> listings_;
};

FolderNames& folderNames() {
    static FolderNames& names = *new FolderNames;
    return names;
}

// Follows the parts from a real folder, each in the case in which it is there. Gives how many
// parts there are, and the path up to the first that is missing.
size_t follow(std::string& path, const std::vector<std::string>& parts) {
    for (size_t i = 0; i < parts.size(); ++i) {
        const std::string exact = path + "/" + parts[i];
        struct stat info {};
        if (stat(exact.c_str(), &info) == 0) {
            path = exact;
            continue;
        }
        const std::string* name = folderNames().find(path, parts[i]);
        if (!name) return i;
        path += "/" + *name;
    }
    return parts.size();
}

std::optional<struct stat> statOf(const std::string& path) {
    struct stat info {};
    if (path.empty() || stat(path.c_str(), &info) != 0) return {};
    return info;
}

bool isFolder(const std::string& path) {
    const auto info = statOf(path);
    return info && S_ISDIR(info->st_mode);
}

bool makeFolders(const std::string& path) {
    if (isFolder(path)) return true;
    const size_t cut = path.rfind('/');
    if (cut != path.npos && cut > 0 && !makeFolders(path.substr(0, cut))) return false;
    return mkdir(path.c_str(), 0755) == 0 || isFolder(path);
}

bool makeFolderOf(const std::string& file) { return makeFolders(file.substr(0, file.rfind('/'))); }

bool matches(std::string_view pattern, std::string_view name) {
    if (pattern == "*.*") return true;
    // The last star and where it began to match: a mismatch lets it take one character more.
    size_t p = 0, n = 0, star = pattern.npos, from = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            from = n;
        } else if (p < pattern.size() &&
                   (pattern[p] == '?' || textLower(pattern[p]) == textLower(name[n]))) {
            ++p;
            ++n;
        } else if (star != pattern.npos) {
            p = star + 1;
            n = ++from;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == '*') ++p;
    return p == pattern.size();
}

struct Mode {
    bool read = false, append = false, update = false, text = true;
};

std::optional<Mode> parseMode(std::string_view text) {
    if (text.empty()) return {};
    Mode mode;
    for (const char c : text) {
        if (c == 'r') mode.read = true;
        if (c == 'a') mode.append = true;
        if (c == '+') mode.update = true;
        if (c == 'b') mode.text = false;
    }
    if (text[0] != 'r' && text[0] != 'w' && text[0] != 'a') return {};
    return mode;
}

bool copyInto(FILE* to, const std::string& path) {
    FILE* from = std::fopen(path.c_str(), "rb");
    if (!from) return false;
    char block[16384];
    size_t count;
    bool good = true;
    while (good && (count = std::fread(block, 1, sizeof block, from)) > 0)
        good = std::fwrite(block, 1, count, to) == count;
    good = good && !std::ferror(from);
    std::fclose(from);
    return good;
}

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::string canonical(const std::string& path) {
    char real[PATH_MAX];
    return realpath(path.c_str(), real) ? real : path;
}

std::string lastPart(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// The folder that a drive letter stands for now: "D:/mnt/disc; E:/media/player/*" in the setting
// "drives". A star is the folder found there, as systems mount discs under their label.
std::string driveFolder(std::string_view drive) {
    const std::string drives = settingsText("drives").value_or("");
    for (const std::string_view entry : textSplit(drives, ';')) {
        const std::string_view trimmed = textTrim(entry);
        if (!textStartsNoCase(trimmed, drive)) continue;
        std::string folder(textTrim(trimmed.substr(drive.size())));
        if (!folder.ends_with("/*")) return folder;
        folder.resize(folder.size() - 2);
        std::set<std::string> found;
        if (DIR* directory = opendir(folder.c_str())) {
            while (const dirent* inside = readdir(directory))
                if (inside->d_name[0] != '.' && isFolder(folder + "/" + inside->d_name))
                    found.insert(inside->d_name);
            closedir(directory);
        }
        return found.empty() ? "" : folder + "/" + *found.begin();
    }
    return {};
}

}  // namespace

Files& Files::real() {
    static FolderFiles& files = *new FolderFiles(FolderFiles::usualFolders());
    return files;
}

FolderFiles::FolderFiles(Folders folders) : folders_(std::move(folders)) {
    if (!makeFolders(folders_.user))
        logLine("%s can't be made, so nothing will be saved.", folders_.user.c_str());
}

FolderFiles::Folders FolderFiles::usualFolders() {
    Folders folders;
    folders.userRoot = environment("VARKESH_USER");
    if (folders.userRoot.empty()) {
        const std::string shared = environment("XDG_DATA_HOME");
        folders.userRoot =
            (shared.empty() ? environment("HOME") + "/.local/share" : shared) + "/varkesh-dromery";
    }
    makeFolders(folders.userRoot);
    folders.userRoot = canonical(folders.userRoot);

    folders.data = environment("VARKESH_DATA");
    if (folders.data.empty() && isFolder(folders.userRoot + "/data"))
        folders.data = folders.userRoot + "/data";
    if (folders.data.empty()) {
        // The world that comes with the game lies beside the program, in every build the same one.
        const std::string program = programFile();
        folders.data = program.substr(0, program.rfind('/')) + "/data";
        folders.user = folders.userRoot + "/dromery";
        return folders;
    }
    folders.data = canonical(folders.data);
    folders.user = folders.userRoot + "/" + lastPart(folders.data) +
                   textFormat("-%08x", textHash(folders.data));
    return folders;
}

std::optional<FolderFiles::Mapped> FolderFiles::map(std::string_view name) const {
    if (name.find('\0') != name.npos) return {};
    std::vector<std::string> parts = splitPath(name);

    const std::vector<std::string>* best = nullptr;
    for (const auto& allowed : allowed_)
        if (startsWith(parts, allowed) && (!best || allowed.size() > best->size())) best = &allowed;
    if (best) {
        const auto start = parts.begin() + static_cast<ptrdiff_t>(best->size());
        auto rest = withoutParents({start, parts.end()});
        std::string real = realFolder(*best);
        if (!rest || real.empty()) return {};
        return Mapped{{std::move(real)}, std::move(*rest), true};
    }

    static const auto& program = *new std::vector(splitPath(programFolder()));
    if (startsWith(parts, program))
        parts.erase(parts.begin(), parts.begin() + static_cast<ptrdiff_t>(program.size()));
    if (isFromRoot(parts)) return {};
    auto rest = withoutParents(std::move(parts));
    if (!rest) return {};
    return Mapped{{folders_.user, folders_.data}, std::move(*rest), false};
}

// Where a folder of the configuration is. It may change with the disc in a drive.
std::string FolderFiles::realFolder(const std::vector<std::string>& configured) const {
    std::string path = folders_.data;
    std::vector<std::string> parts = configured;
    if (isFromRoot(parts)) {
        path = parts[0].empty() ? "" : driveFolder(parts[0]);
        if (path.empty() && !parts[0].empty()) return {};
        parts.erase(parts.begin());
    }
    return follow(path, parts) == parts.size() ? path : std::string();
}

void FolderFiles::allowFolder(std::string_view configured) {
    std::vector<std::string> parts = splitPath(configured);
    // What lies inside the program folder is reachable without it, and the user's copies win there.
    if (parts.empty() || (!isFromRoot(parts) && withoutParents(parts))) return;
    if (startsWith(parts, splitPath(programFolder()))) return;
    if (parts.size() == 1 && parts[0].empty()) return;  // "/" would open the whole machine
    allowed_.push_back(std::move(parts));
}

ResolvedPath FolderFiles::find(std::string_view name) {
    const auto mapped = map(name);
    if (!mapped) return {};
    for (std::string path : mapped->roots)
        if (follow(path, mapped->parts) == mapped->parts.size() && statOf(path))
            return ResolvedPath(std::move(path));
    return {};
}

ResolvedPath FolderFiles::place(std::string_view name) {
    const auto mapped = map(name);
    // The player's other folders are only read.
    if (!mapped || mapped->allowed) return {};
    std::string path = folders_.user;
    const size_t there = follow(path, mapped->parts);
    for (size_t i = there; i < mapped->parts.size(); ++i) path += "/" + mapped->parts[i];
    return ResolvedPath(std::move(path));
}

std::unique_ptr<FileStream> FolderFiles::open(std::string_view name, std::string_view modeText) {
    const auto mode = parseMode(modeText);
    if (!mode) return nullptr;
    const ResolvedPath old = find(name);
    const auto oldInfo = statOf(old.real());
    const bool isFile = oldInfo && S_ISREG(oldInfo->st_mode);
    if (oldInfo && !isFile) return nullptr;
    if (mode->read && !isFile) return nullptr;
    if (mode->read && !mode->update) {
        FILE* file = std::fopen(old.real().c_str(), "rb");
        return file ? diskFile(file, mode->text) : nullptr;
    }

    const ResolvedPath target = place(name);
    if (!target || lastPart(target.real()).empty() || !makeFolderOf(target.real())) return nullptr;
    std::string part = target.real() + textFormat(".%d", ++parts_) + std::string(partEnd);
    FILE* file = std::fopen(part.c_str(), "w+b");
    if (!file) return nullptr;
    auto stream = diskFile(file, mode->text, std::move(part), target.real());
    if ((mode->read || mode->append) && isFile && !copyInto(file, old.real())) return nullptr;
    if (mode->read) std::rewind(file);
    return stream;
}

std::unique_ptr<FileStream> FolderFiles::openLog(std::string_view name, bool append) {
    const ResolvedPath path = place(name);
    if (!path || isFolder(path.real()) || !makeFolderOf(path.real())) return nullptr;
    FILE* file = std::fopen(path.real().c_str(), append ? "ab" : "wb");
    return file ? diskFile(file, false) : nullptr;
}

std::optional<FileInfo> FolderFiles::info(std::string_view name) {
    const auto found = statOf(find(name).real());
    if (!found) return {};
    return FileInfo{S_ISDIR(found->st_mode), static_cast<uint64_t>(found->st_size),
                    int64_t{found->st_mtim.tv_sec} * 1000000000 + found->st_mtim.tv_nsec};
}

bool FolderFiles::remove(std::string_view name) {
    const ResolvedPath path = place(name);
    return path && unlink(path.real().c_str()) == 0;
}

bool FolderFiles::rename(std::string_view from, std::string_view to) {
    const ResolvedPath source = place(from), target = place(to);
    if (!source || !target || !statOf(source.real()) || find(to)) return false;
    return makeFolderOf(target.real()) &&
           std::rename(source.real().c_str(), target.real().c_str()) == 0;
}

bool FolderFiles::makeFolder(std::string_view name) {
    if (isFolder(find(name).real())) return true;
    const ResolvedPath path = place(name);
    return path && makeFolders(path.real());
}

std::vector<std::string> FolderFiles::list(std::string_view folder, std::string_view pattern,
                                           bool folders) {
    const auto mapped = map(folder);
    if (!mapped) return {};
    std::set<std::string, TextLessNoCase> names;
    for (std::string path : mapped->roots) {
        if (follow(path, mapped->parts) < mapped->parts.size()) continue;
        DIR* directory = opendir(path.c_str());
        if (!directory) continue;
        while (const dirent* entry = readdir(directory)) {
            const std::string_view name = entry->d_name;
            if (name == "." || name == ".." || name.ends_with(partEnd)) continue;
            if (matches(pattern, name) && isFolder(path + "/" + entry->d_name) == folders)
                names.emplace(name);
        }
        closedir(directory);
    }
    return {names.begin(), names.end()};
}

std::vector<std::string> FolderFiles::listFiles(std::string_view pattern) {
    const size_t cut = pattern.find_last_of("\\/:");
    if (cut == pattern.npos) return list("", pattern, false);
    return list(pattern.substr(0, cut + 1), pattern.substr(cut + 1), false);
}

std::vector<std::string> FolderFiles::listFolders(std::string_view folder) {
    return list(folder, "*", true);
}

std::optional<uint64_t> FolderFiles::freeSpace(std::string_view name) {
    // Whatever the game asks about, it is going to write into the user's folder.
    const ResolvedPath path = find(name);
    struct statvfs info {};
    const auto mapped = map(name);
    const bool elsewhere = mapped && mapped->allowed && path;
    if (statvfs((elsewhere ? path.real() : folders_.user).c_str(), &info) != 0) return {};
    return static_cast<uint64_t>(info.f_bavail) * info.f_frsize;
}

std::optional<std::string> FolderFiles::volumeLabel(std::string_view name) {
    const std::vector<std::string> parts = splitPath(name);
    if (!parts.empty() && parts[0].size() == 2 && parts[0][1] == ':') {
        const std::string folder = driveFolder(parts[0]);
        if (folder.empty() || !isFolder(folder)) return {};
        return lastPart(canonical(folder));
    }
    const ResolvedPath folder = find(name);
    if (!folder) return {};
    return lastPart(canonical(folder.real()));
}
