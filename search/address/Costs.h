#pragma once

/// What a reading of the text loses. Each point of a street's costs is one of its match score.
namespace UniSearch::Address::Cost {
/// "2-я Садовая" for "Садовая": another street if that one exists, else likely this.
inline constexpr int kLeftOver = 6;
/// "Осипова" for "улица Писателя Осипова": people leave out titles and first names.
inline constexpr int kLeftOutTitle = 4;
/// People name the suburbs. So a name that is only there stands behind one that lacks a title in the city, but before
/// one that lacks more.
inline constexpr int kUnnamedSuburb = 5;
/// "сад 5": no word of the name is typed in full, so most streets that begin so are others.
inline constexpr int kCutShort = 9;
/// "ул." is said of any street, but first of an улица, may that have a title.
inline constexpr int kOtherType = 5;
/// "М." and "ген." ask for Малая and Генерала less surely than the whole words.
inline constexpr int kBeginning = 1;
/// "Победа" for "Победы"; adjectives cost nothing, since their forms tell the street just as well.
inline constexpr int kOtherForm = 1;
/// "И. Осипова" for "улица Осипова": dearer than any name that has the initial.
inline constexpr int kMissingInitial = 5;
/// A former name gives way to a present one.
inline constexpr int kAlias = 1;
/// "5 Садовая" asks for 5-я Садовая first.
inline constexpr int kBehindHouse = 1;
/// A word beside the address: landmarks are no part of it, but a town or street that explains the word is better.
inline constexpr int kIgnoredWord = 1;
/// A number before the house: that is more likely the house, whatever its street is called.
inline constexpr int kIgnoredNumber = 12;
} // namespace UniSearch::Address::Cost
