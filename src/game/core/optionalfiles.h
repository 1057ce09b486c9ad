// The files that the game looks for without needing them. Nobody is told when they are missing.
#pragma once

#include <string_view>

bool fileIsOptional(std::string_view path);
