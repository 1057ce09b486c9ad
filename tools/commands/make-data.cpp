// make-data SOURCES OUT: turns the folder data/ into the one that the game reads.

#include <cstdio>

#include "tools/world.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "make-data SOURCES OUT\n");
        return 2;
    }
    return make::makeWorld(argv[1], argv[2]) ? 0 : 1;
}
