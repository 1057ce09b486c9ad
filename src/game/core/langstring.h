// Texts in the code that "language.csv" can translate.
//
// A LangString is made from a literal and shows it until the table is loaded at start-up; then it
// shows the translation, if there is one. A translation of a text with placeholders counts only
// when it has the same ones, so a text can safely be used as a format.
#pragma once

#include <string>
#include <string_view>

class LangString {
public:
    explicit LangString(const char* literal);
    LangString(const LangString& other);
    LangString& operator=(const LangString&) = delete;
    ~LangString();

    const char* Get() const { return current; }
    const char* Source() const { return source; }
    // A text of its own: the first characters of another one.
    void Set(std::string_view text, int length);
    void SetFrom(const LangString& other, int length);
    void FreeText();

private:
    friend struct LangRegistry;
    const char* source;
    const char* current;
    std::string own;
    LangString* next = nullptr;
};

void langInit();
void langLoadTranslations(std::string_view fileName);
void langFree();

enum { langStationStringCount = 60, langNetworkStringCount = 254 };
extern LangString langStationStrings[langStationStringCount];
extern LangString langNetworkStrings[langNetworkStringCount];
