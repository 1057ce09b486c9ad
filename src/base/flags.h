// A flag word that takes only the flags of its own enum.
//
// The enumerators are bit masks:
//
//     enum class ShipState : uint32_t { cloaked = 0x4, hidden = 0x400000 };
#pragma once

#include <initializer_list>
#include <type_traits>

template <class Enum>
class Flags {
public:
    using Word = std::underlying_type_t<Enum>;

    constexpr Flags() = default;
    constexpr Flags(Enum flag) : word_(static_cast<Word>(flag)) {}
    constexpr Flags(std::initializer_list<Enum> flags) {
        for (Enum flag : flags) set(flag);
    }
    // For words that come from a file, a peer or a script.
    static constexpr Flags fromWord(Word word) {
        Flags flags;
        flags.word_ = word;
        return flags;
    }

    constexpr Word word() const { return word_; }
    constexpr bool has(Enum flag) const { return (word_ & static_cast<Word>(flag)) != 0; }
    constexpr bool hasAny(Flags other) const { return (word_ & other.word_) != 0; }
    constexpr bool hasAll(Flags other) const { return (word_ & other.word_) == other.word_; }
    constexpr explicit operator bool() const { return word_ != 0; }

    constexpr void set(Flags flags, bool on = true) {
        word_ = static_cast<Word>(on ? word_ | flags.word_ : word_ & ~flags.word_);
    }
    constexpr void clear(Flags flags) { set(flags, false); }
    constexpr void toggle(Flags flags) { word_ = static_cast<Word>(word_ ^ flags.word_); }

    friend constexpr Flags operator|(Flags a, Flags b) {
        return fromWord(static_cast<Word>(a.word_ | b.word_));
    }
    friend constexpr Flags operator&(Flags a, Flags b) {
        return fromWord(static_cast<Word>(a.word_ & b.word_));
    }
    constexpr Flags without(Flags other) const {
        return fromWord(static_cast<Word>(word_ & ~other.word_));
    }
    friend constexpr bool operator==(Flags a, Flags b) = default;

private:
    Word word_ = 0;
};
