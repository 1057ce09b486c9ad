// The texts of a library: its index, the file of one topic, and how that topic's words become
// lines.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What an entry's data names. Scripts may give any number.
enum class LibraryKind : int {
    none = 0,
    movie = 1,  // an animation's file
    object = 2,
    ship = 3,  // a class
    image = 4,
    library = 5,
    planet = 7,  // the class of its model
    system = 8,
};

struct LibraryEntry {
    std::string text;
    LibraryKind kind = LibraryKind::none;
    std::string data;
    std::vector<std::string> crossRefs;
};

struct LibraryIndexLine {
    std::string topic, file;  // the file's name is never empty
};
std::vector<LibraryIndexLine> libraryReadIndex(std::string_view text,
                                               const std::function<void(int line)>& complain);

// Nothing, and a fault, when the file is badly formed or about another topic.
std::optional<LibraryEntry> libraryReadTopic(std::string_view text, std::string_view topic,
                                             std::string& fault);

// A "#" ends a line. Others are broken at their last blank, or where they are full.
std::vector<std::string> libraryLayOutText(std::string_view text, int width,
                                           const std::function<int(char)>& widthOf);
