// What the AI has learned: two sets of weights for each plan's name, in one file for each pair of
// ship classes.
//
// A file is read when it is first needed, and plans that it lacks start with random weights. What
// is learned lasts until the program ends: the game writes no such file.
#pragma once

#include "base/reader.h"
#include "base/ref.h"

#include <list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class MemoryDirectory;
class MemoryFile;

struct MemoryPlanNode : Referable {
    bool matches(std::string_view planName, size_t rewardCount, size_t harmCount,
                 const MemoryFile& wanted) const;
    void recordStep(double rewardError, double harmError);
    double meanRewardError() const { return updates ? rewardErrorSum / updates : 0; }
    double meanHarmError() const { return updates ? harmErrorSum / updates : 0; }
    void write(ByteWriter& writer) const;  // its record in a file

    std::string name;
    MemoryFile* file = nullptr;
    std::vector<double> rewardWeights, harmWeights;
    double rewardErrorSum = 0, harmErrorSum = 0;
    int updates = 0;
};

class MemoryFile : public Referable {
public:
    static constexpr int version = 101;

    MemoryFile(MemoryDirectory& in, std::string_view fileName) : directory(in), name(fileName) {}

    // When there is no file of its name, any other in the folder will do. The nodes that were
    // read before a fault stay, and so do those that it had.
    bool ReadFromFile();
    bool read(std::span<const uint8_t> bytes, bool isAlternate);

    MemoryPlanNode* findNode(std::string_view nodeName, size_t rewardCount, size_t harmCount);
    MemoryPlanNode& findOrCreateNode(std::string_view nodeName, size_t rewardCount,
                                     size_t harmCount);
    // Over the nodes that have learned; -1 when none has.
    double meanRewardError() const;
    double meanHarmError() const;

    MemoryDirectory& directory;
    const std::string name;
    std::list<MemoryPlanNode> nodes;
    bool modified = false, saveRequested = false;

private:
    bool readNode(ByteReader& reader);
};

class MemoryDirectory {
public:
    explicit MemoryDirectory(std::string_view path) : name(path) {}

    static MemoryDirectory* Find(std::string_view name);
    static MemoryDirectory& FindOrCreate(std::string_view name);
    MemoryFile* FindFile(std::string_view fileName);
    MemoryFile& FindOrCreateFile(std::string_view fileName);
    MemoryFile& ReloadFile(std::string_view fileName);

    const std::string name;
    std::list<MemoryFile> files;
};

inline void SaveMemoryFiles() {}  // on purpose: every game starts from the same knowledge
void FreeMemoryDirectories();
