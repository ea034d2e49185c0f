#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/idl/Contexts.h"
#include "api/idl/Database.h"
#include "api/idl/Plugins.h"
#include "plugins/lan/api/JQDirWork.h"
#include "plugins/lan/api/JQMapWork.h"
#include "plugins/lan/api/JQRasters.h"

// The plug-in as the program sees it, and the open city from which it reaches everything else.

namespace LumoLan {

class TJQBaseReference : public TJQWrapper {
public:
    explicit TJQBaseReference(ComPtr<VeskCore::IBaseReference> reference) : Reference(std::move(reference)) {}
    ComPtr<IUnknown> GetUnk() const override { return Reference; }

    std::wstring CityName() const;
    std::wstring LatCityName() const { return Transliterate(CityName()); }
    DATE IssueDate() const;
    std::wstring FullName() const;
    std::wstring FullPath() const;
    std::wstring FileName(bool withExtension) const { return ExtractName(FullPath(), withExtension); }

    const ComPtr<VeskCore::IBaseReference> Reference;
};

class TJQPluginManager : public TJQWrapper {
public:
    explicit TJQPluginManager(ComPtr<VeskCore::IPluginManager> manager) : Manager(std::move(manager)) {}
    ComPtr<IUnknown> GetUnk() const override { return Manager; }

    ComPtr<VeskCore::IVeskPlugin> FindPlugin(std::wstring_view tag) const;

    const ComPtr<VeskCore::IPluginManager> Manager;
};

enum class EDBTable {
    dbtMapBuilding,
    dbtMapStreet,
    dbtMapDistrict,
    dbtMapMicroDistrict,
    dbtMapRWStation,
    dbtMapStationBay,
    dbtVeskCity,
    dbtVeskStreet,
    dbtVeskAddress,
    dbtOrg,
    dbtRub1,
    dbtRub2,
    dbtRub3,
};

enum class EDBQuery { dbqCity, dbqStreet, dbqAddress, dbqMapBuilding, dbqMapSpatial };

class TJQDataBase : public TJQWrapper {
public:
    using enum EDBTable;
    using enum EDBQuery;

    explicit TJQDataBase(ComPtr<VeskCore::IDatabase> base) : Base(std::move(base)) {}
    ComPtr<IUnknown> GetUnk() const override { return Base; }

    ComPtr<VeskCore::ITable> GetTable(std::wstring_view tag) const;
    ComPtr<VeskCore::ITable> GetTable(EDBTable table) const;
    ComPtr<VeskCore::IQuery> CreateQuery(std::wstring_view tag) const;
    ComPtr<VeskCore::IQuery> CreateQuery(EDBQuery query) const;

    const ComPtr<VeskCore::IDatabase> Base;
};

/// One open city. What it gives by reference is made on first use, and lives as long as the view.
class TJQBaseView : public TJQClassWrapper {
public:
    explicit TJQBaseView(VeskCore::IBaseViewThread* view);
    ~TJQBaseView() override;
    ComPtr<IUnknown> GetUnk() const override { return View; }

    TJQDataBase& DataBase();
    TJQPluginManager& PluginManager();
    TJQMap& Map();
    TJQRibbonBar& RibbonBar();
    TJQAcceleratorTable& AccelTable();
    TJQLegend& Legend();
    TJQCustomPageCollection& CustomPages();
    TJQDirectoryCollection& Directories();

    std::wstring BaseName() const { return BaseReference.CityName(); }
    std::wstring LatBaseName() const { return BaseReference.LatCityName(); }
    DATE IssueDate() const { return BaseReference.IssueDate(); }
    ComPtr<VeskCore::IVeskObjectFactory2> Factory() const;
    HWND Handle() const;
    VeskCore::BaseFrameViewMode ViewMode() const;
    ComPtr<VeskCore::IContextBase> ExecContext() const;
    /// Null unless the map's context menu is open.
    ComPtr<VeskCore::IPopupMenuMapViewContext> GetPopupMenuContext() const;

    void Activate(LONG cmdShow);
    /// The program's own result code.
    HRESULT ExecuteCommandLine(VeskCore::ICommandLine* line, Variant& result);
    /// The rubric that the user has chosen; null when none was.
    ComPtr<VeskCore::IDataRow> ShowRubricator(std::wstring_view initialValue);

    HRESULT DispatchEvent(LONG member, std::span<const VARIANT> arguments) override;
    void ClearEvents() override;

    std::function<void(TJQBaseView&)> OnFocusEnter;
    std::function<void(TJQBaseView&)> OnFocusExit;
    std::function<void(TJQBaseView&, VeskCore::BaseFrameViewMode)> OnBeforeViewModeChange;
    std::function<void(TJQBaseView&, VeskCore::BaseFrameViewMode)> OnAfterViewModeChange;

    const ComPtr<VeskCore::IBaseViewThread> View;
    const ComPtr<VeskCore::IBaseViewFrame2> Frame;
    const TJQBaseReference BaseReference;

private:
    std::optional<TJQDataBase> m_dataBase;
    std::optional<TJQMap> m_map;
    std::optional<TJQRibbonBar> m_ribbonBar;
    std::optional<TJQPluginManager> m_pluginManager;
    std::optional<TJQAcceleratorTable> m_accelTable;
    std::optional<TJQLegend> m_legend;
    std::optional<TJQDirectoryCollection> m_directories;
    std::optional<TJQCustomPageCollection> m_customPages;
};

class TJQPlugin
    : public ExtendedObject<TJQImplementor, VeskCore::IVeskPluginOptions, VeskCore::IVeskPluginInfo, TJQPluginCalls> {
public:
    void ClearEvents() override;

    /// S_FALSE when the handler throws, which drops the plug-in.
    HRESULT Initialize(VeskCore::IVesk* root, VeskCore::IBaseViewThread* view) override;
    HRESULT get_XMLInfo(BSTR* info) override;
    HRESULT OptionDialog(VARIANT_BOOL* result) override;

    const std::wstring APIVersion = L"1.1";
    std::wstring Tag;
    /// Of a plug-in that this one requires; empty for none.
    std::wstring PluginTag;
    /// Whether the program offers a dialog of settings.
    bool UseOptions = false;

    std::function<void(TJQPlugin&, VeskCore::IBaseViewThread*)> OnInitialize;
    std::function<void(TJQPlugin&)> OnTerminate;
    std::function<void(TJQPlugin&)> OnOptionsDialog;

protected:
    ~TJQPlugin() override = default;
    bool Offers(const IID& iid) const override { return UseOptions || iid != VeskCore::IVeskPluginOptions::kIid; }
    HRESULT Stop() override;
};

} // namespace LumoLan
