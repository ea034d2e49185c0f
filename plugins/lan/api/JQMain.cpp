#include "plugins/lan/api/JQMain.h"

using namespace VeskCore;

namespace LumoLan {

std::wstring TJQBaseReference::CityName() const {
    return Ask(Reference, &IBaseReference::get_Name);
}

DATE TJQBaseReference::IssueDate() const {
    return Ask(Reference, &IBaseReference::get_IssueDate);
}

std::wstring TJQBaseReference::FullName() const {
    return Ask(Reference, &IBaseReference::get_FullName);
}

std::wstring TJQBaseReference::FullPath() const {
    return Ask(Reference, &IBaseReference::get_FullPath);
}

ComPtr<IVeskPlugin> TJQPluginManager::FindPlugin(std::wstring_view tag) const {
    return Ask(Manager, &IPluginManager::get_Plugin, tag);
}

ComPtr<ITable> TJQDataBase::GetTable(std::wstring_view tag) const {
    return Ask(Base, &IDatabase::get_Table, tag);
}

ComPtr<ITable> TJQDataBase::GetTable(EDBTable table) const {
    static constexpr const wchar_t* kTags[] = {L"vesk_map_building",  L"vesk_map_street",
                                               L"vesk_map_district",  L"vesk_map_microdistrict",
                                               L"vesk_map_rwstation", L"vesk_map_stationbay",
                                               L"vesk_city",          L"vesk_street",
                                               L"vesk_address",       L"vesk_org",
                                               L"vesk_rub1",          L"vesk_rub2",
                                               L"vesk_rub3"};
    return GetTable(kTags[static_cast<std::size_t>(table)]);
}

ComPtr<IQuery> TJQDataBase::CreateQuery(std::wstring_view tag) const {
    return Ask(Base, &IDatabase::CreateQuery, tag);
}

ComPtr<IQuery> TJQDataBase::CreateQuery(EDBQuery query) const {
    static constexpr const wchar_t* kTags[] = {L"city", L"street", L"address", L"map_building", L"spatial"};
    return CreateQuery(kTags[static_cast<std::size_t>(query)]);
}

template <class Wrapper, class Get>
static Wrapper& MadeOnce(std::optional<Wrapper>& wrapper, const ComPtr<IBaseViewFrame2>& frame, Get get) {
    return wrapper ? *wrapper : wrapper.emplace(Ask(frame, get));
}

TJQBaseView::TJQBaseView(IBaseViewThread* view)
    : TJQClassWrapper(Ask(view, &IBaseViewThread::get_Frame).Get(), &_IBaseViewFrameEvents::kIid), View(view),
      Frame(Ask(view, &IBaseViewThread::get_Frame).As<IBaseViewFrame2>()),
      BaseReference(Ask(view, &IBaseViewThread::get_BaseReference)) {}

TJQBaseView::~TJQBaseView() = default;

TJQDataBase& TJQBaseView::DataBase() {
    return m_dataBase ? *m_dataBase : m_dataBase.emplace(Ask(View, &IBaseViewThread::get_Database));
}

TJQPluginManager& TJQBaseView::PluginManager() {
    return m_pluginManager ? *m_pluginManager : m_pluginManager.emplace(Ask(View, &IBaseViewThread::get_PluginManager));
}

TJQMap& TJQBaseView::Map() {
    return m_map ? *m_map : m_map.emplace(Ask(Frame, &IBaseViewFrame::get_Map).As<IMap2>(), Factory());
}

TJQRibbonBar& TJQBaseView::RibbonBar() {
    return MadeOnce(m_ribbonBar, Frame, &IBaseViewFrame::get_MainRibbonBar);
}

TJQAcceleratorTable& TJQBaseView::AccelTable() {
    return MadeOnce(m_accelTable, Frame, &IBaseViewFrame::get_AcceleratorTable);
}

TJQLegend& TJQBaseView::Legend() {
    return MadeOnce(m_legend, Frame, &IBaseViewFrame2::get_Legend);
}

TJQCustomPageCollection& TJQBaseView::CustomPages() {
    return MadeOnce(m_customPages, Frame, &IBaseViewFrame::get_CustomPageCollection);
}

TJQDirectoryCollection& TJQBaseView::Directories() {
    return MadeOnce(m_directories, Frame, &IBaseViewFrame::get_DirectoryCollection);
}

ComPtr<IVeskObjectFactory2> TJQBaseView::Factory() const {
    return Ask(View, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>();
}

HWND TJQBaseView::Handle() const {
    return Ask(Frame, &IBaseViewFrame::get_HWindow);
}

BaseFrameViewMode TJQBaseView::ViewMode() const {
    return Ask(Frame, &IBaseViewFrame::get_ViewMode);
}

ComPtr<IContextBase> TJQBaseView::ExecContext() const {
    return Ask(Frame, &IBaseViewFrame::get_ExecContext);
}

ComPtr<IPopupMenuMapViewContext> TJQBaseView::GetPopupMenuContext() const {
    return ExecContext().As<IPopupMenuMapViewContext>();
}

void TJQBaseView::Activate(LONG cmdShow) {
    Tell(View, &IBaseViewThread::Activate, cmdShow);
}

HRESULT TJQBaseView::ExecuteCommandLine(ICommandLine* line, Variant& result) {
    return View->ExecuteCommandLine(line, result.Receive());
}

ComPtr<IDataRow> TJQBaseView::ShowRubricator(std::wstring_view initialValue) {
    return Ask(Frame, &IBaseViewFrame2::ShowRubricator, initialValue);
}

HRESULT TJQBaseView::DispatchEvent(LONG member, std::span<const VARIANT> arguments) {
    const auto mode = [&] { return static_cast<BaseFrameViewMode>(Platform::EventArgument(arguments, 0, VT_I4).lVal); };
    switch (member) {
    case 1: Fire(OnFocusEnter, *this); break;
    case 2: Fire(OnFocusExit, *this); break;
    case 3: Fire(OnBeforeViewModeChange, *this, mode()); break;
    case 4: Fire(OnAfterViewModeChange, *this, mode()); break;
    }
    return S_OK;
}

void TJQBaseView::ClearEvents() {
    OnFocusEnter = nullptr;
    OnFocusExit = nullptr;
    OnBeforeViewModeChange = nullptr;
    OnAfterViewModeChange = nullptr;
}

void TJQPlugin::ClearEvents() {
    TJQImplementor::ClearEvents();
    OnInitialize = nullptr;
    OnTerminate = nullptr;
    OnOptionsDialog = nullptr;
}

HRESULT TJQPlugin::Initialize(IVesk*, IBaseViewThread* view) {
    return SUCCEEDED(ApiCall([&] { Fire(OnInitialize, *this, view); })) ? S_OK : S_FALSE;
}

HRESULT TJQPlugin::Stop() {
    return ApiCall([&] { Fire(OnTerminate, *this); });
}

HRESULT TJQPlugin::get_XMLInfo(BSTR* info) {
    return ApiResult(info, [&] {
        const std::wstring tag = Tag.empty() ? L"" : L"<tag>" + Tag + L"</tag>";
        const std::wstring required =
            PluginTag.empty() ? L"" : L"<requirement_plugin>" + PluginTag + L"</requirement_plugin>";
        return L"<vesk_plugin_info>" + tag + L"<requirements><requirement_api>API-" + APIVersion +
               L"</requirement_api>" + required + L"</requirements></vesk_plugin_info>";
    });
}

HRESULT TJQPlugin::OptionDialog(VARIANT_BOOL* result) {
    return ApiCall([&] {
        if (result)
            *result = VARIANT_FALSE;
        Fire(OnOptionsDialog, *this);
        if (result)
            *result = VARIANT_TRUE;
    });
}

} // namespace LumoLan
