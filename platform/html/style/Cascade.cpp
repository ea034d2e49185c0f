#include "platform/html/style/Cascade.h"

#include "platform/html/style/AttributeStyles.h"

#include <algorithm>

namespace Platform::Html {
namespace {

constexpr std::size_t kMostLinkedSheets = 16;
constexpr std::size_t kMostRules = 2000;
constexpr std::size_t kLongestDeclarations = 16384;

void SortByStrength(std::vector<const Rule*>& rules) {
    std::ranges::stable_sort(rules, {}, [](const Rule* rule) { return rule->selector.Specificity(); });
}

const std::vector<const Rule*>& MasterRules() {
    static const auto rules = [] {
        std::vector<const Rule*> sorted;
        for (const Rule& rule : MasterSheet().rules)
            sorted.push_back(&rule);
        SortByStrength(sorted);
        return sorted;
    }();
    return rules;
}

void AppendBlock(std::string& declarations, std::string_view block) {
    if (!block.empty() && declarations.size() + block.size() < kLongestDeclarations)
        declarations.append(block).push_back('\0');
}

void AppendMatching(std::string& declarations, const std::vector<const Rule*>& rules, const Node& element,
                    std::size_t& effort) {
    const std::uint64_t traits = Selector::TraitsOf(element);
    for (const Rule* rule : rules) {
        if (effort > Cascade::kMostEffort) // the layout will be given up
            return;
        if (rule->selector.MayMatch(traits) && rule->selector.Matches(element, effort))
            AppendBlock(declarations, rule->declarations);
    }
}

std::string TextOf(const Node& element) {
    std::string text;
    for (const NodePtr& child : element.Children())
        text += child->Text();
    return text;
}

} // namespace

Cascade::Cascade(const Node& root, std::string media, const Loader& load) : m_media(std::move(media)) {
    // Loading calls the owner, who may change the tree.
    std::vector<NodePtr> sources;
    root.ForEachBelow([&](Node& element) {
        if (element.Is("style") || (element.Is("link") && element.HasAttribute("rel", "stylesheet")))
            sources.push_back(element.shared_from_this());
    });
    for (const NodePtr& source : sources) {
        if (const std::string* list = source->Attribute("media"); list && !IncludesMedia(*list, m_media, ReportDropped))
            continue;
        if (source->Is("style"))
            AddSheet(TextOf(*source), load);
        else if (const std::string* url = source->Attribute("href"))
            AddLinkedSheet(*url, load);
    }
    SortByStrength(m_rules);
}

void Cascade::AddSheet(std::string_view css, const Loader& load) {
    const auto sheet = m_sheets.emplace_back(StyleSheet::Parse(css, m_media));
    std::ranges::for_each(sheet->dropped, ReportDropped);
    for (const std::string& url : sheet->imports)
        AddLinkedSheet(url, load);
    for (const Rule& rule : sheet->rules) {
        if (m_rules.size() < kMostRules)
            m_rules.push_back(&rule);
    }
}

void Cascade::AddLinkedSheet(const std::string& url, const Loader& load) {
    if (m_linked.size() < kMostLinkedSheets && m_linked.insert(url).second)
        AddSheet(load(url), load);
}

std::string Cascade::DeclarationsOf(const Node& element) const {
    std::size_t effort = 0;
    return DeclarationsOf(element, effort);
}

std::string Cascade::DeclarationsOf(const Node& element, std::size_t& effort) const {
    std::string declarations;
    AppendMatching(declarations, MasterRules(), element, effort);
    AppendBlock(declarations, AttributeStyles(element));
    AppendMatching(declarations, m_rules, element, effort);
    if (const std::string* style = element.Attribute("style"))
        AppendBlock(declarations, *style);
    for (const auto& [name, value] : element.Extras().styles)
        AppendBlock(declarations, name + ":" + value + "!important");
    return declarations;
}

Cascade::Matches Cascade::DynamicMatches(const Node& root, const NodeStates& changing) const {
    Matches matches;
    std::size_t effort = 0;
    for (const auto* rules : {&MasterRules(), &m_rules}) {
        for (const Rule* rule : *rules) {
            if (!rule->selector.IsDynamic())
                continue;
            const auto note = [&](const Node& element) {
                if (effort <= kMostEffort && rule->selector.Matches(element, effort))
                    matches.emplace(&element, rule);
            };
            if (rule->selector.FollowsOthers()) {
                note(root);
                root.ForEachBelow(note);
            } else {
                for (const auto& [element, state] : changing)
                    note(*element);
            }
        }
    }
    return matches;
}

} // namespace Platform::Html
