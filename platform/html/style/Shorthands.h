#pragma once

#include "platform/html/tree/Node.h"

namespace Platform::Html {

/// The single properties that a declaration such as "border: 1px solid" sets; any other declaration stands for itself.
/// Empty when the words of a shorthand cannot be told apart.
NamedValues ExpandShorthand(const std::string& name, const std::string& value);

} // namespace Platform::Html
