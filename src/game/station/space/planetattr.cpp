#include "game/station/space/planetattr.h"

#include "game/core/debug.h"
#include "game/text/stringsfile.h"

#include <span>

namespace {

constexpr int lifeTexts[] = {144, 145, 146, 147, 148};
constexpr int technologyTexts[] = {144, 149, 150, 151, 152};
constexpr int allegianceTexts[] = {144, 153, 154, 155, 156, 157, 158, 159, 160};

std::string nameOf(std::span<const int> texts, int value) {
    const bool known = value >= 0 && value < std::ssize(texts);
    if (!known) debugPrint("WARNING: obsolete solar system file.\n");
    return stringsText(texts[known ? static_cast<size_t>(value) : 0]);
}

void printNames(const char* title, std::span<const int> texts) {
    debugPrint("%s: ", title);
    for (int value = 0; value < std::ssize(texts); ++value)
        debugPrint("[%d] %s  ", value, nameOf(texts, value).c_str());
    debugPrint("\n");
}

}  // namespace

std::string planetLifeName(int value) { return nameOf(lifeTexts, value); }
std::string planetTechnologyName(int value) { return nameOf(technologyTexts, value); }
std::string planetAllegianceName(int value) { return nameOf(allegianceTexts, value); }

void planetPrintLifeNames() { printNames("Life", lifeTexts); }
void planetPrintTechNames() { printNames("Tech", technologyTexts); }
void planetPrintLiegeNames() { printNames("Liege", allegianceTexts); }
