#include "platform/ribbon/CXTPRibbonBar.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/layout/ClonePopups.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/GroupLayout.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/tree/Placement.h"

#include <numeric>

using namespace Platform::Ribbon;
using Platform::MakeRect;

namespace {

static_assert(CXTPRibbonBar::kHeight == kTabRowHeight + kGroupHeight);

constexpr int kQuickAccessTop = (kTabRowHeight - kRowHeight) / 2;
constexpr int kDividerWidth = 1;

class ApplicationButton final : public CXTPControlPopup {
public:
    bool IsPartOfBar() const override { return true; }
    SIZE GetSize(HDC dc) const override { return GetParent()->GetPaintManager().MeasureTab(dc, *this); }
    void Draw(HDC dc) const override { GetParent()->GetPaintManager().DrawTab(dc, *this); }
};

int Sum(const std::vector<int>& widths) {
    return std::accumulate(widths.begin(), widths.end(), 0);
}

/// Cuts the widest down until all fit.
void Squeeze(std::vector<int>& widths, int room) {
    for (int excess = Sum(widths) - std::max(room, 0); excess > 0; --excess)
        --*std::ranges::max_element(widths);
}

GroupLayout LayoutOf(HDC dc, const CXTPRibbonGroup& group) {
    return {dc, group.GetRibbonBar()->GetPaintManager(), group.GetCaption(), group.GetControls(),
            group.GetOptionsButton()};
}

} // namespace

CXTPRibbonBar::CXTPRibbonBar() : CXTPCommandBar(ControlPlace::QuickAccess) {
    m_applicationButton.Add(MakeControl<ApplicationButton>());
    m_overflowButton.Add(MakeOverflowButton(GetControls()));
}

CXTPRibbonBar::~CXTPRibbonBar() {
    Shut();
    for (const auto& tab : m_tabs)
        tab->SetBar(nullptr);
}

bool CXTPRibbonBar::Create(CXTPCommandBars& commandBars, HWND parent, int id) {
    SetCommandBars(&commandBars);
    return WindowObject::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .parent = parent, .id = id});
}

CXTPControlPopup& CXTPRibbonBar::GetApplicationButton() const {
    return static_cast<CXTPControlPopup&>(*m_applicationButton.GetAt(0));
}

// Tabs

void CXTPRibbonBar::InsertTab(std::shared_ptr<CXTPRibbonTab> tab, int index) {
    if (!tab || tab->m_bar)
        throw std::invalid_argument("the tab is null, or on a ribbon already");

    tab->SetBar(this);
    const bool inside = index >= 0 && index < std::ssize(m_tabs);
    m_tabs.insert(inside ? m_tabs.begin() + index : m_tabs.end(), std::move(tab));
    KeepCurrentTabVisible();
}

void CXTPRibbonBar::RemoveTab(const CXTPRibbonTab& tab) {
    const auto found = std::ranges::find(m_tabs, &tab, &std::shared_ptr<CXTPRibbonTab>::get);
    if (found == m_tabs.end())
        return;

    const std::shared_ptr<CXTPRibbonTab> removed = *found;
    m_tabs.erase(found);
    removed->SetBar(nullptr);
    if (m_highlightedGroup && m_highlightedGroup->GetParentTab() == &tab)
        m_highlightedGroup = nullptr;
    KeepCurrentTabVisible();
}

void CXTPRibbonBar::SelectTab(CXTPRibbonTab& tab) {
    if (tab.m_bar == this && tab.IsVisible())
        SetCurrentTab(&tab);
}

void CXTPRibbonBar::KeepCurrentTabVisible() {
    if (m_currentTab && m_currentTab->m_bar == this && m_currentTab->IsVisible())
        return;
    const auto first = std::ranges::find_if(m_tabs, &CXTPRibbonTab::IsVisible);
    SetCurrentTab(first == m_tabs.end() ? nullptr : first->get());
}

void CXTPRibbonBar::SetCurrentTab(CXTPRibbonTab* tab) {
    if (tab == m_currentTab)
        return;

    if (const CXTPRibbonTab* before = std::exchange(m_currentTab, tab))
        before->Header().SetChecked(false);
    if (tab)
        tab->Header().SetChecked(true);
    DelayLayout();
    Guarded(GetCommandBars(), [&] { OnTabChanged(); });
}

void CXTPRibbonBar::SetHighlightedGroup(const CXTPRibbonGroup* group) {
    if (std::exchange(m_highlightedGroup, group) != group)
        Redraw();
}

CXTPControl* CXTPRibbonBar::FindControl(UINT id) const {
    for (const auto& tab : m_tabs)
        for (const auto& group : tab->GetGroups())
            if (CXTPControl* control = group->GetControls().FindControl(id))
                return control;
    return nullptr;
}

void CXTPRibbonBar::EnterByKeyboard() {
    UpdateLayout();
    SetSelected(&GetApplicationButton());
    if (IsTracking())
        GetCommandBars()->GetTracker().SetUsingKeyboard(true);
}

/// The Tab key passes the tabs that are not current by: stopping there would turn to them.
bool CXTPRibbonBar::IsTabStop(const CXTPControl& control) const {
    return std::ranges::none_of(m_tabs,
                                [&](const auto& tab) { return &tab->Header() == &control && !control.IsChecked(); });
}

/// The groups of all tabs, for the clones on the quick access bar follow them.
void CXTPRibbonBar::OnIdleUpdate() {
    for (const auto& tab : std::vector(m_tabs))
        for (const auto& group : std::vector(tab->GetGroups()))
            Guarded(GetCommandBars(), [&] { group->OnIdleUpdate(); });
    CXTPCommandBar::OnIdleUpdate();
    m_overflowButton.OnIdleUpdate();
}

// Layout

std::vector<CXTPRibbonGroup*> CXTPRibbonBar::VisibleGroups() const {
    std::vector<CXTPRibbonGroup*> groups;
    if (m_currentTab)
        for (const auto& group : m_currentTab->GetGroups())
            if (group->IsVisible())
                groups.push_back(group.get());
    return groups;
}

std::vector<CXTPControl*> CXTPRibbonBar::Arrange(HDC dc, SIZE client) {
    const int right = client.cx - kSmallGap;
    const bool hasQuickAccess = std::ranges::any_of(GetControls(), &CXTPControl::IsVisible);

    std::vector<CXTPControl*> shown;
    const int tabsRight = ArrangeTabs(dc, hasQuickAccess ? right - kRowHeight - kGap : right, shown);
    ArrangeGroups(dc, client.cx, shown);
    ArrangeQuickAccess(dc, tabsRight + kGap, right, shown);
    return shown;
}

int CXTPRibbonBar::ArrangeTabs(HDC dc, int right, std::vector<CXTPControl*>& shown) {
    std::vector<CXTPControl*> headers{&GetApplicationButton()};
    for (const auto& tab : m_tabs)
        if (tab->IsVisible())
            headers.push_back(&tab->Header());

    std::vector<int> widths;
    for (const CXTPControl* header : headers)
        widths.push_back(header->GetSize(dc).cx);
    Squeeze(widths, right - kSmallGap);

    int left = kSmallGap;
    for (std::size_t index = 0; index < headers.size(); left += widths[index++]) {
        headers[index]->SetRect(MakeRect({left, 0}, {widths[index], kTabRowHeight}));
        shown.push_back(headers[index]);
    }
    return left;
}

void CXTPRibbonBar::ArrangeQuickAccess(HDC dc, int left, int right, std::vector<CXTPControl*>& shown) {
    std::vector<CXTPControl*> controls;
    std::vector<int> widths;
    for (const CXTPControlPtr& control : GetControls()) {
        if (control->IsVisible()) {
            controls.push_back(control.get());
            widths.push_back(SizeOf(dc, *control).cx + kRowGap);
        }
    }

    if (!controls.empty() && Sum(widths) - kRowGap > right - left) {
        while (!controls.empty() && Sum(widths) + kRowHeight > right - left) {
            controls.pop_back();
            widths.pop_back();
        }
        controls.push_back(m_overflowButton.GetAt(0));
        widths.push_back(kRowHeight + kRowGap);
    }

    left = right - Sum(widths) + kRowGap;
    for (std::size_t index = 0; index < controls.size(); left += widths[index++]) {
        controls[index]->SetRect(MakeRect({left, kQuickAccessTop}, {widths[index] - kRowGap, kRowHeight}));
        shown.push_back(controls[index]);
    }
}

/// Collapses groups from the right until all fit, and returns their widths. A group that would not get narrower by it
/// stays as it is, unless even that is not enough.
std::vector<int> CXTPRibbonBar::CollapseGroups(HDC dc, const std::vector<CXTPRibbonGroup*>& groups, int room) {
    std::vector<int> widths;
    for (CXTPRibbonGroup* group : groups) {
        group->m_collapsed = false;
        widths.push_back(LayoutOf(dc, *group).GetWidth() + kDividerWidth);
    }

    for (std::size_t index = groups.size(); index-- > 0 && Sum(widths) > room;) {
        const int collapsed = groups[index]->CollapsedButton().GetSize(dc).cx + 2 * kSmallGap + kDividerWidth;
        groups[index]->m_collapsed = collapsed < widths[index];
        widths[index] = std::min(collapsed, widths[index]);
    }

    if (Sum(widths) > room) {
        for (CXTPRibbonGroup* group : groups)
            group->m_collapsed = true;
        Squeeze(widths, room);
    }
    return widths;
}

void CXTPRibbonBar::ArrangeGroups(HDC dc, int width, std::vector<CXTPControl*>& shown) {
    for (const auto& tab : m_tabs)
        for (const auto& group : tab->GetGroups())
            group->m_rect = {};

    const std::vector<CXTPRibbonGroup*> groups = VisibleGroups();
    const std::vector<int> widths = CollapseGroups(dc, groups, width + kDividerWidth);

    int left = 0;
    for (std::size_t index = 0; index < groups.size(); left += widths[index++]) {
        CXTPRibbonGroup& group = *groups[index];
        group.m_rect = MakeRect({left, kTabRowHeight}, {widths[index] - kDividerWidth, kGroupHeight - 1});
        if (group.m_collapsed) {
            group.CollapsedButton().SetRect(Inflated(group.m_rect, -kSmallGap, -kGroupTopPadding));
            shown.push_back(&group.CollapsedButton());
        } else {
            LayoutOf(dc, group).Place({left, kTabRowHeight}, shown);
        }
    }
}

void CXTPRibbonBar::DrawBackground(HDC dc, const RECT& client) {
    const CXTPPaintManager& paint = GetPaintManager();
    paint.DrawRibbonBackground(dc, client);
    for (const CXTPRibbonGroup* group : VisibleGroups()) {
        paint.DrawGroupBackground(dc, group->m_rect, group == m_highlightedGroup);
        if (!group->m_collapsed)
            LayoutOf(dc, *group).DrawCaptions(dc, {group->m_rect.left, group->m_rect.top});
    }
}

LRESULT CXTPRibbonBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETPARTS) {
        for (const CXTPRibbonGroup* group : VisibleGroups()) {
            if (group->m_collapsed) // its button has its tag
                continue;
            WindowPart& part = PartsOf(lParam).emplace_back();
            part.rect = group->m_rect;
            part.tag = group->GetTag();
        }
    }
    return CXTPCommandBar::OnMessage(message, wParam, lParam);
}
