#pragma once

#include "platform/html/style/StyleSheet.h"

#include <functional>
#include <set>

namespace Platform::Html {

/// The sheets of a page, and which of their rules hold for an element.
class Cascade {
public:
    using Loader = std::function<std::string(const std::string& url)>;
    using Matches = std::set<std::pair<const Node*, const Rule*>>;

    /// The tests of selectors that one walk over a page may take: many times what the longest real page needs.
    static constexpr std::size_t kMostEffort = 10'000'000;

    /// Gathers the page's <style> and <link> elements; `load` gives the text of a linked or imported sheet.
    Cascade(const Node& root, std::string media, const Loader& load);

    /// All blocks of declarations for the element, the weakest first, each ended by a NUL.
    std::string DeclarationsOf(const Node& element) const;

    /// Adds the number of tests that it took to `effort`.
    std::string DeclarationsOf(const Node& element, std::size_t& effort) const;

    /// Where rules hold now that a change of the states of these elements may affect, as far as kMostEffort tells.
    Matches DynamicMatches(const Node& root, const NodeStates& changing) const;

private:
    void AddSheet(std::string_view css, const Loader& load);
    void AddLinkedSheet(const std::string& url, const Loader& load);

    std::string m_media;
    std::set<std::string> m_linked;
    std::vector<std::shared_ptr<const StyleSheet>> m_sheets;
    std::vector<const Rule*> m_rules;
};

} // namespace Platform::Html
