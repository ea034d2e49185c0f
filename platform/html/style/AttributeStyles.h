#pragma once

#include "platform/html/tree/Node.h"

namespace Platform::Html {

/// The declarations that stand for attributes such as width, align, bgcolor and a table's cellpadding.
std::string AttributeStyles(const Node& element);

} // namespace Platform::Html
