#include "map/view/callouts/CalloutTabControl.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/windows/MessageCodes.h"

namespace jqMap {

CalloutTabControl::~CalloutTabControl() {
    for (const Entry& entry : m_tabs)
        entry.tab->Detach();
}

void CalloutTabControl::SetSite(const CalloutTabSite& site) {
    m_site = site;
    for (const Entry& entry : m_tabs)
        entry.tab->SetSite(site);
}

std::vector<CalloutTabControl::Entry>::const_iterator CalloutTabControl::Find(int id) const {
    return std::ranges::find(m_tabs, id, &Entry::id);
}

std::shared_ptr<CalloutTab> CalloutTabControl::GetTab(int id) const {
    const auto found = Find(id);
    return found == m_tabs.end() ? nullptr : found->tab;
}

int CalloutTabControl::AddTab(const std::wstring& title) {
    return CreateTab(m_tabs.end(), title);
}

int CalloutTabControl::InsertTab(int after, const std::wstring& title) {
    if (after == 0)
        return CreateTab(m_tabs.begin(), title);
    const auto found = Find(after);
    return found == m_tabs.end() ? 0 : CreateTab(found + 1, title);
}

int CalloutTabControl::CreateTab(std::vector<Entry>::const_iterator before, const std::wstring& title) {
    EndTabIteration();
    const auto tab = std::make_shared<CalloutTab>();
    tab->SetSite(m_site);
    tab->SetTitle(title);
    tab->Attach(*this);
    if (!IsRectEmpty(&m_contentRect))
        tab->SetContentRect(m_contentRect);
    const int id = m_tabs.insert(before, {++m_lastId, tab})->id;
    if (m_tabs.size() == 1)
        m_active = id;
    Invalidate();
    return id;
}

bool CalloutTabControl::RemoveTab(int id) {
    const auto tab = GetTab(id);
    if (!tab)
        return false;
    if (id == m_active)
        tab->NotifyObserver();
    EndTabIteration();
    // Looked for anew: the observer may have changed the tabs.
    const auto found = Find(id);
    if (found == m_tabs.end())
        return true;
    const auto next = m_tabs.erase(found);
    if (id == m_active)
        m_active = m_tabs.empty() ? 0 : (next == m_tabs.begin() ? next : next - 1)->id;
    tab->Detach();
    return true;
}

bool CalloutTabControl::ActivateTab(int id) {
    if (Find(id) == m_tabs.end())
        return false;
    m_active = id;
    return true;
}

int CalloutTabControl::GetFirstTab() {
    return m_walked = m_tabs.empty() ? 0 : m_tabs.front().id;
}

int CalloutTabControl::GetNextTab(int id) {
    if (id == 0 || id != m_walked)
        return 0;
    const auto next = Find(id) + 1;
    return m_walked = next == m_tabs.end() ? 0 : next->id;
}

void CalloutTabControl::SetContentRect(const RECT& rect) {
    const RECT previous = std::exchange(m_contentRect, rect);
    for (const Entry& entry : m_tabs)
        entry.tab->SetContentRect(rect);
    m_site.host->InvalidateArea(Joined(previous, rect), false);
}

void CalloutTabControl::OffsetStrip(int dx, int dy) {
    m_stripRect = Moved(m_stripRect, dx, dy);
    for (const Entry& entry : m_tabs)
        entry.tab->SetHeaderRect(Moved(entry.tab->GetHeaderRect(), dx, dy));
}

int CalloutTabControl::HitTestStrip(POINT point) const {
    if (!PtInRect(&m_stripRect, point))
        return 0;
    for (const auto& [id, tab] : m_tabs)
        if (const RECT header = tab->GetHeaderRect(); PtInRect(&header, point))
            return id;
    return 0;
}

SIZE CalloutTabControl::MeasureActiveTab(int wantedWidth) const {
    const auto tab = GetTab(m_active);
    if (!tab)
        return {};
    const SIZE needed = tab->MeasureTab(true);
    return {std::max(needed.cx, std::min(wantedWidth, m_site.maximumSize.cx)), needed.cy};
}

bool CalloutTabControl::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A page that was pressed gets the release, wherever that is.
    if (const auto pressed = GetPressedTab())
        return pressed->ProcessTabMessage(message, wParam, lParam);

    const bool button = message == WM_LBUTTONDOWN || message == WM_LBUTTONUP;
    if (const int id = button ? HitTestStrip(PointFromLParam(lParam)) : 0) {
        if (message == WM_LBUTTONUP && id != m_active && m_owner) {
            m_owner->ActivateTab(id);
            Invalidate();
        }
        return true;
    }
    const auto active = GetTab(m_active);
    return active && active->ProcessTabMessage(message, wParam, lParam);
}

std::shared_ptr<CalloutTab> CalloutTabControl::GetPressedTab() const {
    const auto found = std::ranges::find_if(m_tabs, &CalloutTab::IsPressed, &Entry::tab);
    return found == m_tabs.end() ? nullptr : found->tab;
}

void CalloutTabControl::CancelPress() {
    if (const auto pressed = GetPressedTab())
        pressed->CancelPress();
}

void CalloutTabControl::OnLink(const std::wstring& url) {
    if (m_owner)
        m_owner->OnLink(url);
}

void CalloutTabControl::OnHeaderChanged() {
    // A header of another width moves its neighbours.
    if (m_owner)
        m_owner->RelayoutWhenPlaced();
}

void CalloutTabControl::OnPagePressed(bool pressed) {
    if (m_owner)
        m_owner->OnPagePressed(pressed);
}

void CalloutTabControl::Invalidate() const {
    JQCalloutHost& host = m_site.host.Get();
    if (const RECT area = Joined(m_contentRect, m_stripRect); !IsRectEmpty(&area))
        host.InvalidateArea(area, true);
}

} // namespace jqMap
