#pragma once

#include "platform/ribbon/CXTPRibbonBar.h"
#include "ui/frame/ribbon/VeskRibbonTab.h"

class RibbonBarCOMObject;

/// A ribbon whose tabs have tags and stand in the plain order of their codes, a new one before its equals.
class VeskRibbonBar : public CXTPRibbonBar, public WrapperContentBase<VeskRibbonBar, RibbonBarCOMObject> {
public:
    /// Makes its window in the command bars' site.
    VeskRibbonBar(BaseViewThreadContext& context, CXTPCommandBars& commandBars);

    /// Throws Tesvil::exception for an empty text or a tag that is in use. A tab whose maker has ended becomes the new
    /// one, with what others have on it.
    VeskRibbonTab& AddTab(const std::wstring& caption, const std::wstring& tag, const std::wstring& placementCode);

    /// Null when there is none. Throws Tesvil::exception for an empty tag.
    VeskRibbonTab* TabByTag(std::wstring_view tag) const;

protected:
    BaseViewThreadContext& GetContext() const { return m_context; }
    const std::vector<VeskRibbonTab*>& GetTaggedTabs() const { return m_tabs; }
    void RemoveAllTabs();

private:
    void Insert(const std::shared_ptr<VeskRibbonTab>& tab);

    BaseViewThreadContext& m_context;
    std::vector<VeskRibbonTab*> m_tabs; ///< in the order of GetTabs, which owns them
};
