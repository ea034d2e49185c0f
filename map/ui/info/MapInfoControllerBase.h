#pragma once

#include "api/idl/Database.h"
#include "api/idl/MapInfo.h"
#include "api/idl/Rasters.h"
#include "api/rows/rows/ViewLink.h"
#include "api/util/commands/Commands.h"
#include "map/ui/info/IMapInfoControllerInternal.h"
#include "map/ui/info/MapInfoContentWriter.h"

#include <vector>

/// What the program's own controllers share: a tab with the object's description on top and, below a rule, the links
/// of the customizers, to which it also passes the clicks. Once the view has closed, whatever needs it answers E_FAIL.
///
/// Further interfaces are added as ExtendedObject<MapInfoControllerBase, ...>.
class MapInfoControllerBase : public Object<VeskCore::IMapInfoController, VeskUtil::ControlAppearanceImpl,
                                            VeskCore::IObjectCustomization, Private::IMapInfoControllerInternal> {
public:
    HRESULT Check(VeskCore::IFeature* feature, VARIANT_BOOL* accepted) override;
    HRESULT get_Title(BSTR* title) override;
    /// Fails, and leaves the tab as it was, when there is neither a description nor a link.
    HRESULT Fill(VeskCore::IFeature* feature, VeskCore::ICalloutTab* tab) override;
    HRESULT OnTabAction(VeskCore::ICalloutTab* tab, BSTR actionId) override;

    HRESULT RegisterCustomizer(IUnknown* customizer) override;
    HRESULT UnregisterCustomizer(IUnknown* customizer) override;
    /// It comes before those of plug-ins, and its links may stand in any place. Throws for one that is registered.
    void RegisterBuiltInCustomizer(ComPtr<VeskCore::IMapInfoActionsCustomizer> customizer);

    bool IsTextHidden() const override { return true; }

    /// Bold and dark green.
    static std::wstring Emphasise(const std::wstring& html);

protected:
    /// The icon, an IRaster, is put on each tab.
    MapInfoControllerBase(BaseViewThreadContext& context, std::wstring tag, VeskUtil::ResourceText caption,
                          ComPtr<IUnknown> titleIcon = nullptr);

    /// The answer of Check; both arguments are the same object.
    virtual bool Accepts(VeskCore::IFeature& feature, VeskCore::IDataRow& row) = 0;
    /// The description as HTML: what it has written to the writer, or a text of its own. Throws when it has none.
    virtual std::wstring MakeContent(VeskCore::ICalloutTab& tab, VeskCore::IFeature& feature,
                                     MapInfoContentWriter& writer) = 0;
    /// The pictures that the description names, beside those that every tab has. Asked after MakeContent.
    virtual ComPtr<VeskCore::IRasterSet> GetContentImages(VeskCore::ICalloutTab&) { return nullptr; }

    /// Throws once the view has closed.
    VeskCOMDatabase& GetDatabase() const;
    /// Throws when the feature is no row.
    static ComPtr<VeskCore::IDataRow> RowOf(VeskCore::IFeature& feature);

private:
    using Customizers = std::vector<ComPtr<VeskCore::IMapInfoActionsCustomizer>>;

    std::wstring MakeContentHtml(VeskCore::ICalloutTab& tab, VeskCore::IFeature& feature);
    void AppendCustomizer(ComPtr<VeskCore::IMapInfoActionsCustomizer> customizer);

    ViewLink m_view;
    ComPtr<IUnknown> m_titleIcon;
    /// The built-in ones stand first.
    Customizers m_customizers;
    std::size_t m_builtInCount = 0;
};
