#pragma once

#include "platform/html/tree/Node.h"

#include <optional>

namespace Platform::Html {

/// UTF-8 from UTF-16LE or UTF-8, with or without a byte-order mark.
std::string DecodeMarkup(std::string_view bytes);

/// No attribute's name begins with it.
constexpr char kIndexMark = '=';

/// The parser is slow, so it gets only what it needs to see.
struct PreparedMarkup {
    /// A <style> holds only its index in `sheets`. Most tags have a single attribute, whose name is kIndexMark and an
    /// index in `attributes`.
    std::string html;
    std::vector<std::string_view> sheets;
    std::vector<SharedValues> attributes;
};

/// Makes markup fit for the HTML5 parser: <div/> becomes an empty element; comments, scripts and the tags of what
/// pages cannot show are left out. Nothing for markup so large or so deeply nested that parsing would take too long.
std::optional<PreparedMarkup> PrepareMarkup(std::string_view html);

} // namespace Platform::Html
