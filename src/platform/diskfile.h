// A file on the machine's disc, as the game reads and writes it.
#pragma once

#include "platform/files.h"

#include <cstdio>
#include <memory>
#include <string>

// Takes the open file over. As a text, it gives one LF for each CR LF. With a target, it is that
// file's new version, which lies at `part` until a close without a failure puts it in its place.
std::unique_ptr<FileStream> diskFile(FILE* file, bool text, std::string part = {},
                                     std::string target = {});
