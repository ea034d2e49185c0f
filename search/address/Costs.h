#pragma once

/// What a reading of an address loses for what it leaves unexplained. Each point is one of its match score.
namespace UniSearch::Address::Cost {
/// The same, said otherwise: "М." for Малая, "Победа" for Победы, a flat without a word for it.
inline constexpr int kOtherwise = 1;
/// Meant unless there is a better one: "Осипова" for "Писателя Осипова", "ул." for a проспект.
inline constexpr int kDoubt = 3;
/// People name the suburbs and the present street: "Гагарина" is rather Юрия Гагарина than one of some village.
inline constexpr int kUnnamed = 4;
/// Another street, if that one exists: "Садовая" for "2-я Садовая".
inline constexpr int kOther = 6;
/// With more, nothing speaks for the street.
inline constexpr int kMost = kOther + kUnnamed;
} // namespace UniSearch::Address::Cost
