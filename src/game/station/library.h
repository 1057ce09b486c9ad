// The library computer's databases.
#pragma once

#include <string_view>

int libraryCreate(std::string_view name);
int libraryDelete(std::string_view name);
int librarySetDatabaseLocation(std::string_view name, std::string_view folder);
void libraryFreeAll();
