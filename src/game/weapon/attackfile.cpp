#include "game/weapon/attackfile.h"

#include "base/text.h"
#include "game/core/files.h"
#include "game/ship/record.h"
#include "platform/files.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int version = 114;

void attackFilePutShort(ByteWriter& out, ptrdiff_t value) {
    out.u16be(static_cast<uint16_t>(value));
}

void putPath(ByteWriter& out, const SystemPath& path) {
    for (const int index : path.indices) attackFilePutShort(out, index);
}

void putList(ByteWriter& out, const std::vector<int>& list) {
    attackFilePutShort(out, std::ssize(list));
    for (const int index : list) attackFilePutShort(out, index);
}

void putPoint(ByteWriter& out, const AttackInfo& info) {
    for (int axis = 0; axis < 3; ++axis) out.f32be(static_cast<float>(info.point[axis]));
    putPath(out, info.nearestPath);
    attackFilePutShort(out, info.nearestPart);
    attackFilePutShort(out, info.nearestPolygon);
    for (size_t group = 0; group < info.mounts.size(); ++group) {
        putList(out, info.mounts[group]);
        putList(out, info.closeMounts[group]);
    }
    attackFilePutShort(out, std::ssize(info.targets));
    for (const RTargetInfo& target : info.targets) {
        putPath(out, target.path);
        for (const int value : {0, target.part, target.point, target.shield})
            attackFilePutShort(out, value);
    }
}

SystemPath getPath(ByteReader& in) {
    SystemPath path;
    for (int& index : path.indices) index = in.i16be();
    return path;
}

bool getList(ByteReader& in, std::vector<int>& list) {
    const int count = in.i16be();
    for (int i = 0; i < count && !in.failed(); ++i) list.push_back(in.i16be());
    return count >= 0;
}

bool getPoint(ByteReader& in, AttackInfo& info) {
    for (int axis = 0; axis < 3; ++axis) info.point[axis] = in.f32be();
    if (!std::isfinite(vec3dLengthSquared(info.point))) return false;
    info.nearestPath = getPath(in);
    info.nearestPart = in.i16be();
    info.nearestPolygon = in.i16be();
    for (size_t group = 0; group < info.mounts.size(); ++group)
        if (!getList(in, info.mounts[group]) || !getList(in, info.closeMounts[group])) return false;
    for (int left = in.i16be(); left > 0 && !in.failed(); --left) {
        RTargetInfo& target = info.targets.emplace_back();
        target.path = getPath(in);
        in.skip(2);
        target.part = in.i16be();
        target.point = in.i16be();
        target.shield = in.i16be();
    }
    std::ranges::reverse(info.targets);
    return !in.failed();
}

int64_t changedAt(const std::string& name) {
    const std::optional<FileInfo> info = Files::get().info(name);
    return info ? info->changed : 0;
}

// Of the definitions and models in a folder, and in those of its detail levels.
int64_t newestSource(const std::string& folder, int depth) {
    int64_t newest = 0;
    for (const std::string& name : Files::get().listFiles(folder + "\\*"))
        for (const std::string_view extension : {".shp", ".dmg", ".lws", ".lwo", ".lwb"})
            if (textEndsNoCase(name, extension))
                newest = std::max(newest, changedAt(folder + "\\" + name));
    if (depth == 0) return newest;
    for (const std::string& name : Files::get().listFolders(folder))
        newest = std::max(newest, newestSource(folder + "\\" + name, depth - 1));
    return newest;
}

}  // namespace

std::optional<std::vector<AttackInfo>> attackFileDecode(std::span<const uint8_t> data) {
    ByteReader in(data);
    if (in.i16be() != version) return {};
    std::vector<AttackInfo> points;
    for (int left = in.i16be(); left > 0; --left)
        if (!getPoint(in, points.emplace_back())) return {};
    if (in.failed()) return {};
    std::ranges::reverse(points);
    return points;
}

Bytes attackFileEncode(std::span<const AttackInfo> points) {
    ByteWriter out;
    attackFilePutShort(out, version);
    attackFilePutShort(out, std::ssize(points));
    for (const AttackInfo& info : points) putPoint(out, info);
    return std::move(out.data);
}

bool attackFileIsValidFor(std::span<const AttackInfo> points, const Ship* ship) {
    return std::ranges::all_of(points, [ship](const auto& info) { return info.IsValidFor(ship); });
}

GamePath attackFilePath(const Ship* ship) {
    return mainResolvePath("ships\\" + ship->folderName + "\\" + ship->fileName + ".atk");
}

bool attackFileIsOutdated(const GamePath& path, const Ship* ship) {
    // One that lies in an archive has no time of its own: it is as old as that archive.
    const int64_t archive = changedAt("data.dat"), own = changedAt(path.text());
    const int64_t sources =
        std::max({archive, changedAt("patch.dat"), newestSource("ships\\" + ship->folderName, 2)});
    return sources > (own != 0 ? own : archive);
}

std::optional<std::vector<AttackInfo>> attackFileRead(const GamePath& path) {
    const std::optional<Bytes> data = fileLoadWhole(path);
    return data ? attackFileDecode(*data) : std::nullopt;
}

bool attackFileWrite(const GamePath& path, std::span<const AttackInfo> points) {
    return fileWriteWhole(path, attackFileEncode(points));
}
