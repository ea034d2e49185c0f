#pragma once

#include "plugins/notes/model/CollectionElement.h"

#include <string_view>

namespace LumoNotes {

/// The notes of an old ".dns" file, in code page 1251. A line is a lasting number, "_", and either "c:" with the
/// categories or "t: " with the text, in which "\n" stands for a line end. Other lines are ignored.
std::vector<CollectionElement> ReadDnsNotes(std::string_view bytes);

} // namespace LumoNotes
