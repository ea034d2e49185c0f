#include "directory/pane/SearchHistory.h"

#include "api/util/CriteriaText.h"
#include "core/text/Utf8.h"

#include <ranges>

namespace {

/// Shorter ones take little memory, and routes, which take long to find, are among them.
constexpr std::size_t kLongList = 1000;

} // namespace

std::wstring SearchQuery::MakePlainText(bool withCaption) const {
    std::wstring title = caption;
    std::wstring text;
    FormatCriteriaXml(WideToUtf8(description), nullptr, &title, &text);
    if (!withCaption || title.empty())
        return text;
    return text.empty() ? title : title + L'\n' + text;
}

void SearchHistory::Add(std::shared_ptr<SearchStep> step) {
    if (!m_steps.empty())
        m_steps.resize(m_current + 1);
    m_steps.push_back(std::move(step));
    if (m_steps.size() > kMostSteps)
        m_steps.pop_front();
    m_current = m_steps.size() - 1;
}

void SearchHistory::ReplaceCurrent(std::shared_ptr<SearchStep> step) {
    if (m_steps.empty())
        Add(std::move(step));
    else
        m_steps[m_current] = std::move(step);
}

bool SearchHistory::CanMove(int direction) const {
    return direction < 0 ? m_current > 0 : m_current + 1 < m_steps.size();
}

void SearchHistory::Move(int direction) {
    if (CanMove(direction))
        m_current += direction;
}

void SearchHistory::ForgetPage(const std::wstring& tag) {
    for (const auto& step : m_steps)
        step->pages.erase(tag);
}

void SearchHistory::ForgetLongLists() {
    std::size_t kept = 0;
    const auto forget = [&](SearchStep& step) {
        for (PageResults& results : std::views::values(step.pages)) {
            const std::size_t size = results.cells ? results.cells->size() : 0;
            if (size <= kLongList || kept + size <= kMostCells)
                kept += size;
            else if (!results.isFiltered || size > kMostCells)
                results = {.position = results.position, .isForgotten = true};
        }
    };
    for (const auto& step : m_steps | std::views::take(m_current + 1) | std::views::reverse)
        forget(*step);
    for (const auto& step : m_steps | std::views::drop(m_current + 1))
        forget(*step);
}
