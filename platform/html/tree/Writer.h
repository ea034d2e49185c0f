#pragma once

#include "platform/html/tree/Node.h"

namespace Platform::Html {

/// The node with all that it holds, as UTF-8 that parses to the same tree.
std::string WriteHtml(const Node& node);

} // namespace Platform::Html
