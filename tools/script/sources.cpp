#include "tools/script/sources.h"

#include "tools/formats/files.h"

#include <algorithm>

namespace make {

std::vector<Token> ScriptSources::scan(std::string_view source, const std::filesystem::path& path) {
    files_.push_back({path, nextLine_});
    const int firstLine = nextLine_;
    nextLine_ += static_cast<int>(std::ranges::count(source, '\n')) + 1;
    const std::vector<Token> own = scanScript(source, firstLine);

    std::vector<Token> all;
    for (size_t i = 0; i < own.size(); ++i) {
        if (own[i].kind != TokenKind::name || own[i].text != "include") {
            all.push_back(own[i]);
            continue;
        }
        const Token& name = own[++i];
        if (name.kind != TokenKind::text)
            throw SyntaxError{name.line, "Here should be a file's name, not " + name.text};
        const auto other = (path.parent_path() / name.text).lexically_normal();
        if (std::ranges::count(files_, other, &File::path) > 0) continue;
        std::error_code none;
        if (!std::filesystem::is_regular_file(other, none))
            throw SyntaxError{name.line, "There is no " + other.string()};
        const std::vector<Token> included = scan(readText(other), other);
        all.insert(all.end(), included.begin(), included.end() - 1);
    }
    return all;
}

std::string ScriptSources::place(int line) const {
    const File* file = &files_.front();
    for (const File& one : files_)
        if (one.firstLine <= line) file = &one;
    return file->path.string() + ':' + std::to_string(line - file->firstLine + 1);
}

}  // namespace make
