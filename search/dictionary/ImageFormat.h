#pragma once

#include <bit>
#include <cstdint>

/// The records of the dictionary image (search/FORMAT.md), as they lie in the file.
namespace UniSearch::Dictionary::Binary {

static_assert(std::endian::native == std::endian::little, "the records are read in place");

inline constexpr std::uint32_t kSignature = 0x31445356; ///< "VSD1"
inline constexpr std::uint32_t kAlignment = 4;
/// In place of a table, a word or a place.
inline constexpr std::uint32_t kNone = 0xFFFFFFFF;
/// In a table's text, before each alias.
inline constexpr std::uint32_t kNextName = 0xFFFFFFFF;

/// An array in the image.
struct Section {
    std::uint32_t offset = 0;
    std::uint32_t count = 0;
};

struct ImageHeader {
    std::uint32_t signature = kSignature;
    Section letters, words, tables;
};

struct WordRecord {
    std::uint32_t firstLetter;
    std::uint16_t length;
    std::uint16_t stemLength;
};

struct TableRecord {
    std::uint32_t parent = kNone;
    Section key, entries, places, text, terms, postings, childStarts, children;
};

/// A row of a directory table. Entries are sorted by title; the number of one is the row's "place".
struct EntryRecord {
    std::uint32_t row;
    std::uint32_t parentPlace;
    std::uint32_t firstText;
};

/// A word that occurs in a table.
struct TermRecord {
    std::uint32_t word;
    std::uint32_t firstPosting;
};

/// A name that holds a word. Postings sort by the number of words in the name, then by place.
struct Posting {
    static constexpr int kPlaceBits = 26;
    static constexpr std::uint32_t kMaxPlace = (1u << kPlaceBits) - 1;
    static constexpr int kMaxNameWords = (1 << (32 - kPlaceBits)) - 1;

    static constexpr Posting Of(std::uint32_t nameWords, std::uint32_t place) {
        return {nameWords << kPlaceBits | place};
    }

    int NameWords() const { return static_cast<int>(bits >> kPlaceBits); }
    std::uint32_t Place() const { return bits & kMaxPlace; }

    auto operator<=>(const Posting&) const = default;

    std::uint32_t bits;
};

} // namespace UniSearch::Dictionary::Binary
