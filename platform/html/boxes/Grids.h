#pragma once

#include "platform/html/boxes/Box.h"

namespace Platform::Html {

constexpr std::size_t kMostColumns = 2000;
constexpr int kWidestSpan = 100;

/// Gives a table whose parts are complete its grid, and shares out its borders if they collapse.
/// `columnWidths` are those of its <col> elements, one for each column that they span.
void MakeGrid(Box& table, const std::vector<Length>& columnWidths);

} // namespace Platform::Html
