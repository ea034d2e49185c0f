#pragma once

#include "platform/html/style/Dropped.h"
#include "platform/html/style/Selector.h"

namespace Platform::Html {

struct Rule {
    Selector selector;
    std::string declarations;
};

/// The rules of a style sheet that hold for one media type.
struct StyleSheet {
    std::vector<std::string> imports;
    std::vector<Rule> rules;
    std::vector<std::string> dropped; ///< Selectors and "@" rules that are not understood.

    /// Pages with the same text share one sheet.
    static std::shared_ptr<const StyleSheet> Parse(std::string_view css, std::string_view media);
};

/// Whether a list such as "screen, print" names the media type or "all"; an empty list does.
bool IncludesMedia(std::string_view list, std::string_view media, const DropHandler& onDrop);

/// How elements look before any sheet of the page.
const StyleSheet& MasterSheet();

} // namespace Platform::Html
