#pragma once

#include "platform/ribbon/CXTPControlEdit.h"
#include "ui/frame/search/VeskSearchControlProxy.h"
#include "ui/search/VeskSearchGroup.h"

namespace Private {

/// Where a field reports what the user does.
class IVeskXTPControlEditInternal {
public:
    virtual void FireEditChanged() = 0;
    /// True swallows the key.
    virtual bool FireKeyDown(UINT key) = 0;

protected:
    ~IVeskXTPControlEditInternal() = default;
};

} // namespace Private

/// A plug-in's control in which Enter searches with the search group that it stands in. Its copies share the group.
class SearchingPluginField : public VeskSearchControlProxy, public ISearchGroupMember {
public:
    void OnAddedToGroup(VeskSearchGroup& group) override { m_group = &group; }

protected:
    /// False for any other key, and without a group.
    bool SearchOnEnter(UINT key) const;

    VeskSearchGroup* m_group = nullptr;
};

/// A plug-in's field. Make it as a RibbonControlCloneController: what is typed in one copy shows in all.
class VeskXTPControlEdit : public CXTPControlEdit, public SearchingPluginField {
public:
    /// For all copies. It is not owned; null ends the reports.
    void SetEventSink(Private::IVeskXTPControlEditInternal* sink);

    void Copy(const CXTPControl& source, bool recursive) override;
    void OnEditChanged() override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;

private:
    Private::IVeskXTPControlEditInternal* m_sink = nullptr;
};
