// Cuts the source of a script into words, numbers, texts and symbols.
#pragma once

#include "game/script/program.h"

#include <string>
#include <string_view>
#include <vector>

namespace make {

struct SyntaxError {
    int line;
    std::string text;
};

enum class TokenKind { name, integer, real, text, symbol, lineEnd, end };

struct Token {
    TokenKind kind = TokenKind::end;
    std::string text = "the end of the file";
    ScriptValue value;
    int line = 0;
};

// The last one marks the end. A text without an end, or a number that doesn't fit, throws.
std::vector<Token> scanScript(std::string_view source, int firstLine);

}  // namespace make
