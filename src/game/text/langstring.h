// Texts in the code that "language.csv" can translate.
//
// A LangString is made from a literal and shows it until start-up loads the table; then it shows
// the translation, if there is one. Many of these texts are formats, so a translation counts only
// when it has the same placeholders as the text that it stands for.
#pragma once

#include <string>
#include <string_view>

class LangString {
public:
    LangString(const char* literal);
    LangString(const LangString& other);
    LangString& operator=(const LangString&) = delete;
    ~LangString();

    const char* Get() const { return current_; }
    // From here on the text is a copy: the first characters of another one.
    void Set(std::string_view text, int length);
    void SetFrom(const LangString& other, int length);
    void FreeText();  // gives up such a copy, and shows the source again

private:
    friend class LangRegistry;
    bool ownsText() const { return current_ == own_.c_str(); }

    const char* source_;
    const char* current_;
    std::string own_;
};

const char* langTranslate(const char* source);  // for a text that is needed only for a moment
void langInit();                                // loads "language.csv"
void langLoadTranslations(std::string_view fileName);
void langFree();  // every text shows its source again

constexpr int langStationStringCount = 60;
constexpr int langNetworkStringCount = 254;
extern LangString langStationStrings[langStationStringCount];
extern LangString langNetworkStrings[langNetworkStringCount];
