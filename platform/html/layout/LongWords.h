#pragma once

#include "platform/html/layout/Context.h"

#include <span>

namespace Platform::Html {

/// The items, but with the words that no line of that width can hold cut where their lines will end, as far as their
/// style allows it. Empty when no word has to be cut.
std::vector<Item> CutLongWords(Context& context, std::span<const Item> items, float width, float indent);

} // namespace Platform::Html
