#include "game/world/objectfile.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/objectreader.h"
#include "game/core/files.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t longestName = 31;

struct TypeWord {
    std::string_view word;
    ObjectType type;
};
constexpr TypeWord typeWords[] = {
    {"planet", ObjectType::planet}, {"asteroid", ObjectType::asteroid},
    {"moon", ObjectType::moon},     {"background", ObjectType::background},
    {"sun", ObjectType::sun},       {"phaser", ObjectType::phaser},
    {"corona", ObjectType::corona},
};

struct Definitions {
    bool loaded = false;
    std::vector<ObjectDefinition> all;
};
ProgramState<Definitions> definitions;

std::optional<ObjectType> typeOf(std::string_view word) {
    for (const TypeWord& row : typeWords)
        if (textEqualNoCase(row.word, word)) return row.type;
    return {};
}

// Rows with equal keys may change their order, and scripts see that order.
template <class Row, class Key>
void selectionSort(std::vector<Row>& rows, Key key) {
    for (auto place = rows.begin(); place != rows.end(); ++place)
        std::iter_swap(place, std::ranges::min_element(place, rows.end(), {}, key));
}

class DataReader {
public:
    explicit DataReader(std::string_view definition) : definition_(definition) {}

    ObjectData read(std::string_view text) {
        LineReader lines(text);
        while (const auto line = lines.next()) {
            ++line_;
            readLine(line->substr(0, line->find('\r')));
        }
        for (size_t i = 0; i < followOns_.size(); ++i)
            if (!followOns_[i].empty())
                data_.animations[i].followOn =
                    objectAnimationIndex(data_.animations, followOns_[i]);
        if (data_.ranges.empty()) data_.ranges.emplace_back();
        selectionSort(data_.ranges, &ObjectData::Range::threshold);
        return std::move(data_);
    }

private:
    void fault(std::string_view key, std::string_view what) const {
        logDataFault(objectDefinitionPath(definition_), line_, key, what);
    }

    void readLine(std::string_view line) {
        if (line.starts_with('#') || textTrim(line).empty()) return;
        const size_t colon = line.find(':');
        if (colon == line.npos) return fault(line, "Malformed line");
        const std::string_view key = line.substr(0, colon);
        const std::string_view value = textTrimStart(line.substr(colon + 1));
        const auto is = [key](std::string_view name) { return textEqualNoCase(key, name); };

        if (is("name"))
            data_.name = value.substr(0, longestName);
        else if (is("scale"))
            data_.scale = static_cast<float>(textLeadingDouble(value));
        else if (is("texture"))
            data_.textureFolder = ("objects/" + std::string(definition_) + "/").append(value);
        else if (is("type"))
            readType(value);
        else if (is("animation"))
            readAnimation(value);
        else if (is("range"))
            readRange(value);
        else
            fault(key, "Unknown command");
    }

    void readType(std::string_view word) {
        if (const auto type = typeOf(word))
            data_.type = *type;
        else
            fault(word, "Unknown type");
    }

    void readAnimation(std::string_view value) {
        const auto parts = textSplit(value, ':');
        std::string_view file = parts.size() > 1 ? textTrimStart(parts[1]) : "";
        if (file.empty()) return fault("animation", "Malformed line");
        const int direction = file.starts_with('-') ? -1 : 1;
        if (direction < 0 || file.starts_with('+')) file.remove_prefix(1);
        data_.animations.push_back({.name = std::string(parts[0]),
                                    .file = std::string(file.substr(0, file.rfind('.'))) + ".sco",
                                    .direction = direction});
        followOns_.push_back(parts.size() > 2 ? textTrimStart(parts[2]) : "");
    }

    void readRange(std::string_view value) {
        const size_t colon = value.find(':');
        if (colon == value.npos) return;  // a distance without a folder has nothing to show
        data_.ranges.push_back({std::string(value.substr(0, colon)) + "/",
                                static_cast<float>(textLeadingDouble(value.substr(colon + 1)))});
    }

    std::string_view definition_;
    ObjectData data_;
    std::vector<std::string_view> followOns_;
    int line_ = 0;
};

ObjectDefinition readDefinition(const std::string& folder) {
    ObjectDefinition definition{folder, folder};
    const std::string path = objectDefinitionPath(folder);
    const auto file = fileLoadWhole(path);
    if (!file) {
        logMissing("object definition", path);
        return definition;
    }
    LineReader lines(textOf(*file));
    while (const auto line = lines.next()) {
        const auto value = [&] {
            return textTrimStart(line->substr(0, line->find('\r')).substr(5));
        };
        if (textStartsNoCase(*line, "Name:")) definition.displayName = value();
        if (textStartsNoCase(*line, "Type:"))
            definition.type = typeOf(value()).value_or(ObjectType::debris);
    }
    if (definition.type == ObjectType::phaser) definition.type = ObjectType::debris;
    return definition;
}

const ObjectDefinition* findDefinition(std::string ObjectDefinition::*field,
                                       std::string_view text) {
    for (const ObjectDefinition& definition : definitions->all)
        if (textEqualNoCase(definition.*field, text)) return &definition;
    return nullptr;
}

}  // namespace

std::string objectDefinitionPath(std::string_view definition) {
    const std::string name(definition);
    return "objects/" + name + "/" + name + ".obj";
}

ObjectData objectDataParse(std::string_view definition, std::string_view text) {
    return DataReader(definition).read(text);
}

ObjectData loadObjectData(std::string_view definition) {
    if (const auto file = fileLoadWhole(objectDefinitionPath(definition)))
        return objectDataParse(definition, textOf(*file));
    ObjectData unknown;
    unknown.name = "Unknown Object";
    return unknown;
}

int objectAnimationIndex(std::span<const ObjectAnimation> animations, std::string_view name) {
    const auto found = std::ranges::find_if(
        animations, [name](const ObjectAnimation& one) { return textEqualNoCase(one.name, name); });
    return found == animations.end() ? -1 : static_cast<int>(found - animations.begin());
}

std::string objmgrAnimationFileName(std::span<const ObjectAnimation> animations,
                                    std::string_view detailFolder, std::string_view file) {
    std::vector<bool> visited(animations.size());
    for (int alias; (alias = objectAnimationIndex(animations, file)) >= 0;) {
        const auto index = static_cast<size_t>(alias);
        if (visited[index]) break;
        visited[index] = true;
        file = animations[index].file;
    }
    return std::string(detailFolder).append(file);
}

void objectDefinitionsLoad() {
    if (std::exchange(definitions->loaded, true)) return;
    const auto folders = dirListSorted("objects");
    if (folders.empty()) objectFileFatal("objects", "No objects directory!");
    for (const std::string& folder : folders) definitions->all.push_back(readDefinition(folder));
    selectionSort(definitions->all, &ObjectDefinition::type);
}

void objectDefinitionsFree() { *definitions = {}; }

std::span<const ObjectDefinition> objmgrGetDefinitions() { return definitions->all; }

const ObjectDefinition* objmgrFindDefinition(std::string_view displayName) {
    return findDefinition(&ObjectDefinition::displayName, displayName);
}

const ObjectDefinition* objmgrFindDefinitionByName(std::string_view name) {
    return findDefinition(&ObjectDefinition::name, name);
}
