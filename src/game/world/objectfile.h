// The definitions of world objects: "objects/NAME/NAME.obj", see docs/systems.md.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// Scripts see these numbers.
enum class ObjectType : int {
    debris = 0,
    planet = 1,
    asteroid = 2,
    moon = 3,
    sun = 4,
    background = 5,
    belt = 6,
    phaser = 7,
    corona = 8,
    celestialBody = 19,  // the only one that ships collide with
};

struct ObjectAnimation {
    std::string name;
    std::string file;  // a scene file, or the name of another animation
    int followOn = -1;
    int direction = 1;  // -1: it plays backwards
};

struct ObjectData {
    struct Range {
        std::string folder;  // with "/" at its end, or empty
        float threshold = 0;
    };
    std::string name, textureFolder;
    float scale = 0;
    ObjectType type = ObjectType::debris;
    std::vector<ObjectAnimation> animations;
    std::vector<Range> ranges;  // nearest first; at least one
};

ObjectData objectDataParse(std::string_view definition, std::string_view text);
ObjectData loadObjectData(std::string_view definition);  // without animations when it is missing
std::string objectDefinitionPath(std::string_view definition);
int objectAnimationIndex(std::span<const ObjectAnimation> animations,
                         std::string_view name);  // or -1
std::string objmgrAnimationFileName(std::span<const ObjectAnimation> animations,
                                    std::string_view detailFolder, std::string_view file);

struct ObjectDefinition {
    std::string name;         // of its folder
    std::string displayName;  // by which scripts know it
    ObjectType type = ObjectType::debris;
};

void objectDefinitionsLoad();  // without the folder "objects" the game ends
void objectDefinitionsFree();
std::span<const ObjectDefinition> objmgrGetDefinitions();  // ordered by type
const ObjectDefinition* objmgrFindDefinition(std::string_view displayName);
const ObjectDefinition* objmgrFindDefinitionByName(std::string_view name);
