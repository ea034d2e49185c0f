#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Platform::Html {

struct Declaration {
    std::string name;
    std::string value;
    bool important = false;
};

/// Reads "name: value; ..." into what the layout library can take without harm: keywords in lower case, absolute
/// lengths in whole px, numbers within bounds, "100%%" as "100%", colours without quotes, "overflow" as its two axes.
/// What is malformed is left out.
std::vector<Declaration> ParseDeclarations(std::string_view block);

} // namespace Platform::Html
