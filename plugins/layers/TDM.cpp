#include "plugins/layers/TDM.h"

#include "platform/objects/TypeLibrary.h"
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
    page->Raster.SetPicture(ResourcePicture(L"page32"));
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
    explicit Parts(IBaseViewThread* thread)
        : FBaseView(thread),
          FMap(Ask(FBaseView.Frame, &IBaseViewFrame::get_Map), FBaseView.GetFactory(), FBaseView.GetBaseName()) {}
    Parts(const Parts&) = delete;
    Parts& operator=(const Parts&) = delete;
    ~Parts() { ReleaseImplementor(FPage); }

    TJQBaseView FBaseView;
    TJQMap FMap;
    ComPtr<TJQCustomPage> FPage = MakePage();
    std::shared_ptr<TMainFrame> FMainFrame;
    ComPtr<TLayerPage> FPageControl;
    bool FPageShown = false;
    TJQMenu JQMenu1;
    const ComPtr<TEventHandler> FEventHandler = MakeObject<TEventHandler>();
};

ComPtr<IUnknown> TDM::CreatePlugin() {
    Platform::AddTypeLibrary(GetTypeLibrary());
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
    m_parts = std::make_shared<Parts>(thread);
    Parts& parts = *m_parts;
    const auto factory = parts.FBaseView.GetFactory();
    parts.FPage->InitRaster(factory);
    parts.FPage->Register(Ask(parts.FBaseView.Frame, &IBaseViewFrame::get_CustomPageCollection));

    parts.FMainFrame = TMainFrame::Initialize(parts.FBaseView, parts.FMap, parts.FPage);
    parts.FPageControl = MakeObject<TLayerPage>(parts.FMainFrame);
    parts.FPage->OnGetControl = [&parts](TJQCustomPage&, ComPtr<IUnknown>& control) {
        control = parts.FPageControl;
        if (!std::exchange(parts.FPageShown, true))
            parts.FMainFrame->OnFirstShow();
    };

    parts.FEventHandler->OnMergeFile = [&parts](const std::wstring& path) {
        const auto frame = parts.FMainFrame;
        parts.FPage->Activate();
        ShowWindow(parts.FBaseView.GetHandle(), SW_SHOWMAXIMIZED);
        frame->OpenLayerFile(path);
    };

    parts.JQMenu1 = MakeMenu([frame = parts.FMainFrame] { frame->AddNoteAtContextMenu(); });
    parts.JQMenu1.InitRasters(factory);
    parts.JQMenu1.AddToMenu(Ask(parts.FMap.Map, &IMap::get_ContextMenu));
}

void TDM::PluginOptionDialog() {
    if (const auto parts = m_parts)
        parts->FMainFrame->ShowOptions();
}

void TDM::PluginTerminate() {
    const auto parts = std::exchange(m_parts, nullptr);
    if (!parts)
        return;
    parts->FEventHandler->OnMergeFile = nullptr;
    parts->JQMenu1.TerminateAll();
    parts->JQMenu1.ClearAllEvents();
    if (parts->FMainFrame)
        parts->FMainFrame->Finalize();
}

} // namespace LumoLayer
