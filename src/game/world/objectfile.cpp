#include "game/world/objectfile.h"

#include "base/notyet.h"

ObjectData objectDataParse(std::string_view, std::string_view) {
    NOT_YET();
    return {};
}

ObjectData loadObjectData(std::string_view) {
    NOT_YET();
    return {};
}

std::string objectDefinitionPath(std::string_view) {
    NOT_YET();
    return {};
}

std::string objmgrAnimationFileName(std::span<const ObjectAnimation>, std::string_view,
                                    std::string_view) {
    NOT_YET();
    return {};
}

void objectDefinitionsLoad() { NOT_YET(); }

void objectDefinitionsFree() { NOT_YET(); }

std::span<const ObjectDefinition> objmgrGetDefinitions() {
    NOT_YET();
    return {};
}

const ObjectDefinition* objmgrFindDefinition(std::string_view) {
    NOT_YET();
    return {};
}

const ObjectDefinition* objmgrFindDefinitionByName(std::string_view) {
    NOT_YET();
    return {};
}
