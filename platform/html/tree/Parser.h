#pragma once

#include "platform/html/tree/Node.h"

#include <optional>

namespace Platform::Html {

/// The root of a page from UTF-8; null for markup that is too large or nested too deeply.
NodePtr ParseDocument(std::string_view html);

/// Nodes that are to become children of `parent`.
std::optional<std::vector<NodePtr>> ParseFragment(std::string_view html, const Node& parent);

} // namespace Platform::Html
