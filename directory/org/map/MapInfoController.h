#pragma once

#include "api/idl/MapInfo.h"
#include "api/idl/Rasters.h"
#include "api/rows/rows/ViewLink.h"
#include "api/util/commands/Commands.h"
#include "directory/org/DirectoryOrg.h"
#include "map/ui/info/IMapInfoControllerInternal.h"

class VeskCOMDatabase;

/// The tab "Vesk.MapInfo.DirOrg" of a building's callout. It lists the organisations there: first those that the
/// current search has found, or that the plug-in's block whose mark was clicked chooses, and then the others.
/// Once detached, or when the view has closed, it answers E_FAIL.
class DirectoryOrg::MapInfoController final
    : public Object<VeskCore::IMapInfoController, VeskUtil::ControlAppearanceImpl,
                    Private::IMapInfoControllerInternal> {
public:
    /// What a filter of the tab works with.
    struct TabContext {
        VeskCOMDatabase& database;
        const CurrentState& state;
        ComPtr<VeskCore::IRasterSet> images;
    };

    class TabInfoFilterBase;
    class TabInfoFilterByLayerBlock;
    class TabInfoFilterUsual;

    /// The state must live until Detach.
    MapInfoController(BaseViewThreadContext& context, const CurrentState& state);
    void Detach() { m_state = nullptr; }

    HRESULT Check(VeskCore::IFeature* feature, VARIANT_BOOL* accepted) override;
    HRESULT get_Title(BSTR* title) override { return get_Caption(title); }
    HRESULT Fill(VeskCore::IFeature* feature, VeskCore::ICalloutTab* tab) override;
    HRESULT OnTabAction(VeskCore::ICalloutTab* tab, BSTR actionId) override;

    bool IsTextHidden() const override { return true; }

private:
    /// Throws when there is none any more.
    TabContext GetTabContext() const;
    std::shared_ptr<const TabInfoFilterBase> MakeTabFilter(std::uint32_t building);

    ViewLink m_view;
    const CurrentState* m_state;
    const ComPtr<VeskCore::IRasterSet> m_images;
};
