// scene NAME [--run | --shot SECONDS,... | --words | --record]: what ./look starts.
// scene --survey DATA: a step of the build, see tools/stage/survey.h.
#include "tools/stage/look.h"
#include "tools/stage/survey.h"

#include <cstdio>

int main(int count, char** arguments) {
    if (count < 2) {
        std::fputs("Usage: scene NAME [--run | --shot SECONDS,... | --words | --record]\n", stderr);
        return 2;
    }
    if (count == 3 && arguments[1] == std::string_view("--survey"))
        return surveyShips(arguments[2]) ? 0 : 1;
    Stage stage(arguments[1]);
    return lookAt(stage, std::filesystem::path(arguments[1]).stem(),
                  {arguments + 2, arguments + count});
}
