#include "directory/org/filters/FilterHtml.h"

#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/HostList.h"

#include <ranges>

namespace UserFilters {
namespace {

std::string ToHtml(const std::wstring& text) {
    return WideToUtf8(HtmlEscape(text));
}

std::string ReadStateField(const FilterState& state, const std::string& name) {
    if (name == "Code")
        return ToHtml(state.Code);
    if (name == "DisplayName")
        return ToHtml(state.DisplayName);
    if (name == "AppliedText")
        return ToHtml(state.AppliedText);
    if (name == "Checked")
        return state.Checked ? "1" : "0";
    return {};
}

std::string ReadFilterField(const Filter& filter, const std::string& name) {
    if (name == "Code")
        return ToHtml(filter.GetCode());
    if (name == "DisplayName")
        return ToHtml(filter.GetDisplayName());
    return name == "FilterStates" ? name : std::string();
}

} // namespace

std::wstring MakeHtmlValues(const HtmlUi::ZipArchivePathAdapter& folder, const FilterList& filters, bool expanded,
                            bool noneChecked, std::size_t visibleCount) {
    FilterList shown = filters;
    std::erase_if(shown, [](const Filter& filter) { return filter.GetStates().empty(); });

    HtmlGen::HostList hosts;
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const auto states = std::views::values(shown[i].GetStates());
        hosts.Add<HtmlGen::SimpleArrayHost<FilterState>>("Filters." + std::to_string(i) + ".FilterStates",
                                                         std::vector(states.begin(), states.end()), ReadStateField);
    }
    hosts.AddList("Filters", shown, ReadFilterField);
    hosts.AddValue("NonEmptyFilter", noneChecked ? "0" : "1");
    hosts.AddValue("VisibleCount", std::to_string(visibleCount));
    return hosts.Render(folder.ReadText(expanded ? L"filters_expanded.html" : L"filters_collapsed.html"));
}

} // namespace UserFilters
