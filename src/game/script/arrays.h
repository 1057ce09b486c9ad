// Arrays of texts for scripts. A handle stays valid until its array is freed.
#pragma once

#include <optional>
#include <string_view>

int arrayNew();
int arrayAdd(int handle, std::optional<std::string_view> text);  // the element's index, or -1
void arraySetElement(int handle, int index, std::optional<std::string_view> text);
const char* queryElement(int handle, int index);  // or null
int arrayGetNumElements(int handle);              // or -1
void arrayClear(int handle);
void arrayFree(int handle);
void arrayFreeAll();
