#include "platform/ribbon/CXTPRibbonTab.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/CXTPRibbonBar.h"

#include <stdexcept>

namespace {

class TabHeader final : public CXTPControl {
public:
    explicit TabHeader(CXTPRibbonTab& tab) : CXTPControl(ControlKind::RadioButton), m_tab(tab) {}

    bool IsPartOfBar() const override { return true; }
    SIZE GetSize(HDC dc) const override { return GetParent()->GetPaintManager().MeasureTab(dc, *this); }
    void Draw(HDC dc) const override { GetParent()->GetPaintManager().DrawTab(dc, *this); }
    void OnClick(std::optional<POINT>) override { m_tab.GetRibbonBar()->SelectTab(m_tab); }

    bool OnSetSelected(bool selected) override {
        if (selected)
            m_tab.GetRibbonBar()->SelectTab(m_tab);
        return true;
    }

private:
    CXTPRibbonTab& m_tab;
};

} // namespace

CXTPRibbonTab::CXTPRibbonTab() {
    m_header.Add(MakeControl<TabHeader>(*this));
}

CXTPRibbonTab::~CXTPRibbonTab() {
    for (const auto& group : m_groups)
        group->m_tab = nullptr;
}

void CXTPRibbonTab::SetVisible(bool visible) {
    Header().SetVisible(visible);
    if (m_bar)
        m_bar->KeepCurrentTabVisible();
}

void CXTPRibbonTab::InsertGroup(std::shared_ptr<CXTPRibbonGroup> group, int index) {
    if (!group || group->m_tab)
        throw std::invalid_argument("the group is null, or on a tab already");

    group->m_tab = this;
    group->SetBar(m_bar);
    const bool inside = index >= 0 && index < std::ssize(m_groups);
    m_groups.insert(inside ? m_groups.begin() + index : m_groups.end(), std::move(group));
}

void CXTPRibbonTab::RemoveGroup(const CXTPRibbonGroup& group) {
    const auto found = std::ranges::find(m_groups, &group, &std::shared_ptr<CXTPRibbonGroup>::get);
    if (found == m_groups.end())
        return;

    const std::shared_ptr<CXTPRibbonGroup> removed = *found;
    m_groups.erase(found);
    removed->SetBar(nullptr);
    removed->m_tab = nullptr;
    if (m_bar && m_bar->GetHighlightedGroup() == &group)
        m_bar->SetHighlightedGroup(nullptr);
}

void CXTPRibbonTab::SetBar(CXTPRibbonBar* bar) {
    m_header.SetBar(bar);
    for (const auto& group : m_groups)
        group->SetBar(bar);
    m_bar = bar;
}
