#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform::Html {

/// UTF-8 from UTF-16LE or UTF-8, with or without a byte-order mark.
std::string DecodeMarkup(std::string_view bytes);

struct PreparedMarkup {
    /// A <style> holds only its index in `sheets`: the parser is slow, and has nothing to find in them.
    std::string html;
    std::vector<std::string_view> sheets;
};

/// Makes markup fit for the HTML5 parser: <div/> becomes an empty element; comments, scripts and the tags of what
/// pages cannot show are left out. Nothing for markup so large or so deeply nested that parsing would take too long.
std::optional<PreparedMarkup> PrepareMarkup(std::string_view html);

} // namespace Platform::Html
