#include "game/screen/thermo.h"

#include "base/notyet.h"

int thermoDelete(Thermometer*) {
    NOT_YET();
    return {};
}

ThermometerPtr thermoNew(int, int, int) {
    NOT_YET();
    return {};
}

int thermoPlace(int, Thermometer*, int, int, int, int) {
    NOT_YET();
    return {};
}

int thermoAttachFlic(std::string_view, Thermometer*) {
    NOT_YET();
    return {};
}

int thermoFlicSetFrame(Thermometer*, int) {
    NOT_YET();
    return {};
}
