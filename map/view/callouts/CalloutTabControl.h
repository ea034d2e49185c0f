#pragma once

#include "map/view/callouts/CalloutTab.h"

#include <vector>

namespace jqMap {

class JQCallout;

/// The tabs of a callout, shared by its copies. Ids start at 1 and are never used again; 0 stands for no tab.
class CalloutTabControl final : public ILinkHandler {
public:
    struct Entry {
        int id;
        std::shared_ptr<CalloutTab> tab;
    };

    CalloutTabControl() = default;
    CalloutTabControl(const CalloutTabControl&) = delete;
    CalloutTabControl& operator=(const CalloutTabControl&) = delete;
    ~CalloutTabControl();

    void SetSite(const CalloutTabSite& site);
    /// The callout that hears of links, presses and chosen tabs; may be null.
    void SetOwner(JQCallout* owner) { m_owner = owner; }
    JQCallout* GetOwner() const { return m_owner; }

    int AddTab(const std::wstring& title);
    /// After 0 means first; after an unknown tab nothing is made.
    int InsertTab(int after, const std::wstring& title);
    bool RemoveTab(int id);
    bool ActivateTab(int id);
    int GetActiveTab() const { return m_active; }
    /// Null for an unknown id.
    std::shared_ptr<CalloutTab> GetTab(int id) const;
    const std::vector<Entry>& GetTabs() const { return m_tabs; }
    int GetTabCount() const { return static_cast<int>(m_tabs.size()); }

    /// One walk at a time; adding or removing a tab ends it. GetNextTab takes the id that was given last.
    int GetFirstTab();
    int GetNextTab(int id);
    void EndTabIteration() { m_walked = 0; }

    /// Lays all tabs out in it.
    void SetContentRect(const RECT& rect);
    RECT GetContentRect() const { return m_contentRect; }
    void SetStripRect(const RECT& rect) { m_stripRect = rect; }
    RECT GetStripRect() const { return m_stripRect; }
    /// Moves the strip with its headers.
    void OffsetStrip(int dx, int dy);
    /// The tab whose header is there.
    int HitTestStrip(POINT point) const;

    SIZE GetMinimumSize() const { return m_tabs.empty() ? SIZE{} : CalloutTab::GetMinimumSize(); }
    /// What the active tab's page needs now, widened to `wantedWidth` as far as a page may be.
    SIZE MeasureActiveTab(int wantedWidth) const;

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void CancelPress();

    // From the tabs
    void OnLink(const std::wstring& url) override;
    void OnHeaderChanged();
    void OnPagePressed(bool pressed);

private:
    std::vector<Entry>::const_iterator Find(int id) const;
    int CreateTab(std::vector<Entry>::const_iterator before, const std::wstring& title);
    std::shared_ptr<CalloutTab> GetPressedTab() const;
    void Invalidate() const;

    std::vector<Entry> m_tabs;
    int m_active = 0;
    int m_lastId = 0;
    int m_walked = 0;
    RECT m_contentRect{};
    RECT m_stripRect{};
    CalloutTabSite m_site;
    JQCallout* m_owner = nullptr;
};

} // namespace jqMap
