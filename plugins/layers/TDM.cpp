#include "plugins/layers/TDM.h"

#include "plugins/layers/Server.h"
#include "plugins/layers/forms/Resources.h"
#include "plugins/layers/frame/TLayerPage.h"

using namespace VeskCore;

namespace LumoLayer {
namespace {

ComPtr<TJQCustomPage> MakePage() {
    auto page = Create<TJQCustomPage>();
    page->Caption = L"Дополнительные слои";
    page->Description = L"Создание дополнительных слоев со своими точечными\r\nи геометрическими объектами.";
    page->Raster.SetPicture(ResourcePicture(L"layers16"));
    page->Tag = L"LUMOLAYER_PAGE";
    page->PlaceCode = L"1001LumoLayerPage:0";
    return page;
}

TJQMenu MakeMenu(std::function<void()> addNote) {
    TJQMenu menu;
    const ComPtr<TJQCommand> command = menu.Items.emplace_back().Command;
    command->Caption = command->Description = L"Создать точку (заметку)";
    command->PlaceCode = L"XKMLPoint:0";
    command->Tag = L"10100KMLPoint";
    command->Raster.Tag = L"jqlzam";
    command->Raster.SetPicture(ResourcePicture(L"note16"));
    command->OnClick = [addNote = std::move(addNote)](TJQCommand&) { addNote(); };
    return menu;
}

} // namespace

struct TDM::Parts {
    std::shared_ptr<TJQBaseView> FBaseView;
    std::shared_ptr<TJQMap> FMap;
    ComPtr<TJQCustomPage> FPage;
    std::shared_ptr<TMainFrame> FMainFrame;
    ComPtr<TLayerPage> FPageControl;
    bool FPageShown = false;
    ComPtr<TEventHandler> FEventHandler;
    TJQMenu JQMenu1;
};

TDM::~TDM() {
    // A plug-in that failed to start is never told of the end.
    ApiCall([this] { PluginTerminate(); });
}

ComPtr<IUnknown> TDM::CreatePlugin() {
    // Other programs need it only to make the class by themselves, so a failure changes nothing here.
    [[maybe_unused]] static const HRESULT registered = DllRegisterServer();

    const auto self = shared_from_this();
    const auto plugin = Create<TJQPluginEx>();
    plugin->OnInitialize = [self](TJQPlugin&, IVesk*, IBaseViewThread* thread, HRESULT& result) {
        if (FAILED(ApiCall([&] { self->PluginInitialize(thread); })))
            result = S_FALSE;
    };
    plugin->OnTerminate = [self](TJQPlugin&) { self->PluginTerminate(); };
    plugin->OnGetInterface = [self](TJQPlugin&, const IID& iid, ComPtr<IUnknown>& answer) {
        if (iid == IEventHandler::kIid && self->m_parts)
            answer = self->m_parts->FEventHandler;
    };
    plugin->OnOptionDialog = [self](TJQPluginEx&, bool& handled) {
        self->PluginOptionDialog();
        handled = true;
    };
    return plugin->Unk();
}

void TDM::PluginInitialize(IBaseViewThread* thread) {
    // The program may already call what stands here, and may even close the city, while layers are loaded.
    const auto parts = m_parts = std::make_shared<Parts>();
    const auto view = parts->FBaseView = std::make_shared<TJQBaseView>(thread);
    const auto factory = view->GetFactory();
    parts->FMap = std::make_shared<TJQMap>(Ask(view->Frame, &IBaseViewFrame::get_Map), factory, view->GetBaseName());

    parts->FPage = MakePage();
    parts->FPage->OnGetControl = [weak = std::weak_ptr(parts)](TJQCustomPage&, ComPtr<IUnknown>& control) {
        if (const auto held = weak.lock())
            control = PluginGetPageControl(*held);
    };
    parts->FPage->InitRaster(factory);
    parts->FPage->Register(Ask(view->Frame, &IBaseViewFrame::get_CustomPageCollection));

    const auto frame = parts->FMainFrame = TMainFrame::Make(view, parts->FMap, parts->FPage);
    parts->FPageControl = MakeObject<TLayerPage>(frame);
    frame->Initialize();
    if (!m_parts)
        return;

    parts->FEventHandler = MakeObject<TEventHandler>();
    parts->FEventHandler->OnMergeFile = [weak = std::weak_ptr(parts)](const std::wstring& path) {
        const auto held = weak.lock();
        if (!held)
            RefuseCall(E_FAIL);
        held->FPage->Activate();
        held->FBaseView->View->Activate(SW_SHOWMAXIMIZED);
        held->FMainFrame->OpenLayerFile(path);
    };

    parts->JQMenu1 = MakeMenu([frame] { frame->AddNoteAtContextMenu(); });
    parts->JQMenu1.InitRasters(factory);
    parts->JQMenu1.AddToMenu(Ask(parts->FMap->Map, &IMap::get_ContextMenu));
}

ComPtr<IUnknown> TDM::PluginGetPageControl(Parts& parts) {
    if (parts.FPageControl && !std::exchange(parts.FPageShown, true))
        parts.FMainFrame->OnFirstShow();
    return parts.FPageControl.As<IUnknown>();
}

void TDM::PluginOptionDialog() {
    if (const auto parts = m_parts; parts && parts->FMainFrame)
        std::shared_ptr(parts->FMainFrame)->ShowOptions();
}

void TDM::PluginTerminate() {
    const auto parts = std::exchange(m_parts, nullptr);
    if (!parts)
        return;
    if (parts->FEventHandler)
        parts->FEventHandler->OnMergeFile = nullptr;
    parts->JQMenu1.TerminateAll();
    parts->JQMenu1.ClearAllEvents();
    if (parts->FMainFrame)
        parts->FMainFrame->Finalize();
    ReleaseImplementor(parts->FPage);
}

} // namespace LumoLayer
