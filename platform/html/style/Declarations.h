#pragma once

#include "platform/html/style/Dropped.h"

#include <string>
#include <string_view>
#include <vector>

namespace Platform::Html {

struct Declaration {
    std::string name;
    std::string value;
    bool important = false;
};

/// Reads "name: value; ..." into single properties with plain values: keywords in lower case, absolute lengths in
/// px, numbers within bounds, colours without quotes. What is not understood is left out.
std::vector<Declaration> ParseDeclarations(std::string_view block, const DropHandler& onDrop);

} // namespace Platform::Html
