#include "game/ai/core/memory.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ai/core/random.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <cmath>

namespace {

struct Memory {
    std::list<MemoryDirectory> directories;
};

ProgramState<Memory> memory;

template <class Named>
Named* findByName(std::list<Named>& list, std::string_view name) {
    for (Named& entry : list)
        if (textEqualNoCase(entry.name, name)) return &entry;
    return nullptr;
}

std::vector<double> randomWeights(size_t count) {
    std::vector<double> weights(count);
    for (double& weight : weights) weight = RandomUniform();
    return weights;
}

[[nodiscard]] bool readWeights(ByteReader& reader, std::vector<double>& weights) {
    for (int left = reader.i16be(); left > 0 && !reader.failed(); --left) {
        weights.push_back(reader.f32be());
        if (!std::isfinite(weights.back())) return false;
    }
    return !reader.failed();
}

double meanOverLearned(const std::list<MemoryPlanNode>& nodes,
                       double (MemoryPlanNode::*error)() const) {
    double sum = 0;
    int count = 0;
    for (const MemoryPlanNode& node : nodes) {
        sum += (node.*error)();
        count += node.updates > 0;
    }
    return count ? sum / count : -1;
}

bool refuse(int reason) {
    debugPrint(
        "(%d) Something wrong reading memoryfile - exiting MemoryFile::ReadFromFile with "
        "failure\n",
        reason);
    return false;
}

}  // namespace

// --- Nodes

bool MemoryPlanNode::matches(std::string_view planName, size_t rewardCount, size_t harmCount,
                             const MemoryFile& wanted) const {
    bool agrees = true;
    const auto compareTexts = [&](const char* what, const std::string& own,
                                  std::string_view other) {
        if (textEqualNoCase(own, other)) return;
        debugPrint("%s %s doesn't agree with %.*s\n", what, own.c_str(), int(other.size()),
                   other.data());
        agrees = false;
    };
    const auto compareCounts = [&](const char* what, size_t own, size_t other) {
        if (own == other) return;
        debugPrint("%s %zu doesn't agree with %zu\n", what, own, other);
        agrees = false;
    };
    compareTexts("Nodename", name, planName);
    compareCounts("NREwardParams", rewardWeights.size(), rewardCount);
    compareCounts("NHarmParams", harmWeights.size(), harmCount);
    compareTexts("Pathname", file->directory.name, wanted.directory.name);
    compareTexts("Filename", file->name, wanted.name);
    return agrees;
}

void MemoryPlanNode::recordStep(double rewardError, double harmError) {
    file->modified = true;
    rewardErrorSum += std::abs(rewardError);
    harmErrorSum += std::abs(harmError);
    ++updates;
}

void MemoryPlanNode::write(ByteWriter& writer) const {
    writer.text(name);
    writer.u8(0);
    for (const auto* weights : {&rewardWeights, &harmWeights}) {
        writer.u16be(uint16_t(weights->size()));
        for (const double weight : *weights) writer.f32be(float(weight));
    }
}

// --- Files

MemoryPlanNode* MemoryFile::findNode(std::string_view nodeName, size_t rewardCount,
                                     size_t harmCount) {
    for (MemoryPlanNode& node : nodes)
        if (node.rewardWeights.size() == rewardCount && node.harmWeights.size() == harmCount &&
            textEqualNoCase(node.name, nodeName))
            return &node;
    return nullptr;
}

MemoryPlanNode& MemoryFile::findOrCreateNode(std::string_view nodeName, size_t rewardCount,
                                             size_t harmCount) {
    if (MemoryPlanNode* found = findNode(nodeName, rewardCount, harmCount)) return *found;
    MemoryPlanNode& node = nodes.emplace_front();
    node.name = nodeName;
    node.file = this;
    node.rewardWeights = randomWeights(rewardCount);
    node.harmWeights = randomWeights(harmCount);
    modified = true;
    debugPrint("New MemoryPlanNode created for node %s\n", node.name.c_str());
    return node;
}

double MemoryFile::meanRewardError() const {
    return meanOverLearned(nodes, &MemoryPlanNode::meanRewardError);
}

double MemoryFile::meanHarmError() const {
    return meanOverLearned(nodes, &MemoryPlanNode::meanHarmError);
}

bool MemoryFile::readNode(ByteReader& reader) {
    MemoryPlanNode node;
    node.name = reader.zeroText();
    node.file = this;
    if (!readWeights(reader, node.rewardWeights) || !readWeights(reader, node.harmWeights))
        return false;
    // Plans may be using the older node of this name, so it keeps its place.
    MemoryPlanNode* older = findByName(nodes, node.name);
    (older ? *older : nodes.emplace_front()) = std::move(node);
    return true;
}

bool MemoryFile::read(std::span<const uint8_t> bytes, bool isAlternate) {
    ByteReader reader(bytes);
    if (reader.u16be() != version) return refuse(2);
    if (!textEqualNoCase(reader.zeroText(), directory.name)) return refuse(3);
    if (!textEqualNoCase(reader.zeroText(), name) && !isAlternate) return refuse(4);
    const int count = reader.i16be();
    if (count < 0 || reader.failed()) return refuse(5);
    for (int i = 0; i < count; ++i)
        if (!readNode(reader)) return refuse(6);
    return true;
}

bool MemoryFile::ReadFromFile() {
    debugPrint("MemoryFile::ReadFromFile pathname %s filename %s\n", directory.name.c_str(),
               name.c_str());
    const std::string folder = directory.name + '\\', own = name + ".mem";
    std::string path = folder + own;
    auto bytes = fileLoadWhole(path);
    const bool isAlternate = !bytes;
    if (isAlternate) {
        for (const std::string& other : fileListSorted(folder + "*.mem")) {
            path = folder + other;
            if (!textEqualNoCase(other, own) && (bytes = fileLoadWhole(path))) break;
        }
    }
    if (!bytes) {
        debugPrint(
            "(1) Something wrong reading memoryfile - alternate mem file not found in "
            "MemoryFile::ReadFromFile with failure\n");
        return false;
    }
    debugPrint("Reading file %s\n", path.c_str());
    if (read(*bytes, isAlternate)) return true;
    logDataFault(path, 0, "", "damaged, or made for another ship");
    return false;
}

// --- Directories

MemoryDirectory* MemoryDirectory::Find(std::string_view name) {
    return findByName(memory->directories, name);
}

MemoryDirectory& MemoryDirectory::FindOrCreate(std::string_view name) {
    MemoryDirectory* found = Find(name);
    return found ? *found : memory->directories.emplace_front(name);
}

MemoryFile* MemoryDirectory::FindFile(std::string_view fileName) {
    return findByName(files, fileName);
}

MemoryFile& MemoryDirectory::FindOrCreateFile(std::string_view fileName) {
    MemoryFile* found = FindFile(fileName);
    return found ? *found : ReloadFile(fileName);
}

MemoryFile& MemoryDirectory::ReloadFile(std::string_view fileName) {
    MemoryFile* found = FindFile(fileName);
    MemoryFile& file = found ? *found : files.emplace_front(*this, fileName);
    file.ReadFromFile();
    return file;
}

void FreeMemoryDirectories() { memory->directories.clear(); }
