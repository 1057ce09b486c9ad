// Prints docs/builtins.md: a line for each builtin that has a body.
#include "game/builtin/table.h"

#include <iostream>

int main() {
    std::cout << "# What scripts can call\n\n"
                 "Made from the rows in `src/game/builtin/family/`: `tools/dev/build Release "
                 "list-builtins`, then `build-release/list-builtins > docs/builtins.md`. Ships and "
                 "objects are handles, as `loadship` and `loadobject` give them.\n";
    for (const BuiltinFamily& family : builtinFamilies()) {
        bool begun = false;
        for (const BuiltinRow& row : family.rows()) {
            if (row.about.empty()) continue;
            if (!std::exchange(begun, true)) std::cout << "\n## " << family.name << "\n\n";
            const size_t end = row.about.find(')') + 1;
            std::cout << "- `" << row.name << row.about.substr(0, end) << '`'
                      << row.about.substr(end) << '\n';
        }
    }
}
