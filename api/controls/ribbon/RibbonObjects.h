#pragma once

#include "api/idl/Ribbon.h"
#include "api/util/Wrappers.h"

class VeskRibbonBar;
class VeskRibbonTab;

class RibbonBarCOMObject final : public WrapperCOMBase<VeskRibbonBar, VeskCore::IRibbonBar> {
public:
    HRESULT get_Tab(BSTR tag, VeskCore::IRibbonTab** tab) override;
    HRESULT CreateTab(BSTR tag, BSTR placementCode, BSTR name, VeskCore::IRibbonTab** tab) override;

private:
    /// Throws also for a bar that has been closed.
    VeskRibbonBar& GetOpenBar() const;
};

class RibbonTabCOMObject final : public WrapperCOMBase<VeskRibbonTab, VeskCore::IRibbonTab> {
public:
    HRESULT get_Group(BSTR tag, VeskCore::IRibbonGroup** group) override;
    HRESULT CreateGroup(VeskCore::RibbonGroupType type, BSTR tag, BSTR placementCode, BSTR name,
                        VeskCore::IRibbonGroup** group) override;
};
