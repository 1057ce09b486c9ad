#include "tools/script/scanner.h"

#include "base/text.h"

#include <algorithm>

namespace make {

namespace {

bool isNameStart(char c) { return (textLower(c) >= 'a' && textLower(c) <= 'z') || c == '_'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

class Scanner {
public:
    Scanner(std::string_view source, int firstLine) : rest_(source), line_(firstLine) {}

    std::vector<Token> all() {
        std::vector<Token> tokens;
        do {
            tokens.push_back(next());
        } while (tokens.back().kind != TokenKind::end);
        return tokens;
    }

private:
    Token next() {
        skipBlanks();
        Token token;
        token.line = line_;
        if (rest_.empty()) return token;
        const char c = rest_.front();
        if (c == '\n' || c == ';') {
            token.kind = TokenKind::lineEnd;
            token.text = "the end of the line";
            take(1);
            line_ += c == '\n';
        } else if (c == '"') {
            token.kind = TokenKind::text;
            token.text = string();
        } else if (isDigit(c)) {
            number(token);
        } else if (isNameStart(c)) {
            size_t length = 1;
            while (length < rest_.size() &&
                   (isNameStart(rest_[length]) || isDigit(rest_[length]) || rest_[length] == '.'))
                ++length;
            token.kind = TokenKind::name;
            token.text = take(length);
        } else {
            token.kind = TokenKind::symbol;
            constexpr std::string_view pairs[] = {"==", "!=", "<=", ">=", "+=", "-=", "*=", "/="};
            const bool isPair = std::find(std::begin(pairs), std::end(pairs), rest_.substr(0, 2)) !=
                                std::end(pairs);
            token.text = take(isPair ? 2 : 1);
        }
        return token;
    }

    void skipBlanks() {
        while (!rest_.empty()) {
            const char c = rest_.front();
            if (rest_.starts_with("//"))
                take(std::min(rest_.find('\n'), rest_.size()));
            else if (c == ' ' || c == '\t' || c == '\r')
                take(1);
            else
                return;
        }
    }

    std::string take(size_t count) {
        std::string text(rest_.substr(0, count));
        rest_.remove_prefix(std::min(count, rest_.size()));
        return text;
    }

    std::string string() {
        const int line = line_;
        std::string text;
        take(1);
        for (;;) {
            if (rest_.empty() || rest_.front() == '\n')
                throw SyntaxError{line, "This text has no end"};
            const char c = take(1)[0];
            if (c == '"') return text;
            if (c != '\\' || rest_.empty()) {
                text += c;
                continue;
            }
            const char escaped = take(1)[0];
            text += escaped == 'n' ? '\n' : escaped == 't' ? '\t' : escaped;
        }
    }

    void number(Token& token) {
        if (rest_.starts_with("0x")) {
            take(2);
            size_t length = 0;
            while (length < rest_.size() &&
                   (isDigit(rest_[length]) ||
                    (textLower(rest_[length]) >= 'a' && textLower(rest_[length]) <= 'f')))
                ++length;
            const std::string digits = take(length);
            token.text = "0x" + digits;
            uint32_t value = 0;
            const auto [end, error] =
                std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
            if (error != std::errc()) throw SyntaxError{line_, "No such number: 0x" + digits};
            token.kind = TokenKind::integer;
            token.value = {value, tagInt};
            return;
        }
        size_t length = 0;
        bool isReal = false;
        while (length < rest_.size() && (isDigit(rest_[length]) || rest_[length] == '.'))
            isReal |= rest_[length++] == '.';
        token.text = take(length);
        token.kind = isReal ? TokenKind::real : TokenKind::integer;
        const auto real = textToNumber<float>(token.text);
        const auto integer = textToNumber<int32_t>(token.text);
        if (isReal ? !real : !integer) throw SyntaxError{line_, "No such number: " + token.text};
        token.value = isReal ? ScriptValue::of(*real) : ScriptValue::of(*integer);
    }

    std::string_view rest_;
    int line_;
};

}  // namespace

std::vector<Token> scanScript(std::string_view source, int firstLine) {
    return Scanner(source, firstLine).all();
}

}  // namespace make
