#include "plugins/lan/TDM.h"

#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/programs/Libraries.h"
#include "platform/text/CodePages.h"
#include "plugins/lan/Server.h"
#include "plugins/lan/TLumoLanPlugin.h"
#include "plugins/lan/convert/TConv.h"
#include "plugins/lan/directory/TDirWork.h"
#include "plugins/lan/lookup/TFeatureLoader.h"
#include "plugins/lan/lookup/TLansFileManager.h"
#include "plugins/lan/map/TMapWork.h"
#include "plugins/shared/xml/TXMLDocument.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

/// Where the files lie that come with the plug-in.
std::wstring ProgramDataFolder() {
    const std::wstring program =
        Platform::AskText([](DWORD size, wchar_t* buffer) { return GetModuleFileNameW(nullptr, buffer, size); });
    return program.substr(0, program.rfind(L'/')) + L"/Plugins/LumoLan";
}

/// Where those lie that were adapted to the issue of a city that this user has. Empty for a user without a home.
std::wstring UserDataFolder() {
    const std::filesystem::path home = Platform::UserDataFolder();
    if (home.empty())
        return {};
    const std::filesystem::path folder = home / "Vesk" / "LumoLan";
    std::error_code ignored; // saving fails then
    std::filesystem::create_directories(folder, ignored);
    return Platform::FromUtf8(folder.string());
}

/// Finds the rows of the open issue for all addresses.
void Resolve(TJQBaseView& view, TLansFileManager& file) {
    TLansFileRec& lans = file.FileRec();
    // Another issue's indexes would mark other buildings.
    if (lans.Header.BaseDate != 0 && !file.IsOfOpenIssue())
        for (TNumberRec* number : lans.Addresses.Addresses)
            number->AddrId = number->FeaId = kUnresolved;
    TFeatureLoader::CreateFeatures(view, lans.Addresses);
    lans.Header.BaseDate = view.IssueDate();
}

void LoadNetworks(TJQBaseView& view, TLansFileManager& file) {
    const std::wstring shipped = ProgramDataFolder();
    const std::wstring own = UserDataFolder();
    if (!file.FindVersionFile(shipped).empty() || (!own.empty() && !file.FindVersionFile(own).empty()))
        return;
    if (file.FindNamedFile(shipped).empty() && file.FindOldFile(shipped).empty())
        return;

    Resolve(view, file);
    // Without a copy the next start looks everything up again.
    if (!own.empty())
        ApiCall([&] { file.Save(own + file.FileName().substr(file.FileName().rfind(L'/'))); });
}

} // namespace

struct TDM::Parts {
    explicit Parts(IBaseViewThread* thread)
        : view(thread), file(view.BaseName(), view.IssueDate()), map(view), directory(view) {}
    Parts(const Parts&) = delete;
    Parts& operator=(const Parts&) = delete;
    ~Parts() {
        map.Done();
        directory.Done();
    }

    TJQBaseView view;
    TLansFileManager file;
    TMapWork map;
    TDirWork directory;
};

ComPtr<IUnknown> TDM::CreatePlugin() {
    // Other programs need it only to make the class by themselves, so a failure changes nothing here.
    [[maybe_unused]] static const HRESULT registered = DllRegisterServer();

    const auto self = shared_from_this();
    const auto handler = MakeObject<TEventHandler>();
    handler->OnShowCardByOneCardFile = [self](const std::wstring& fileName, bool& handled) {
        handled = self->ShowCardFromFile(fileName);
    };
    const auto plugin = Create<TLumoLanPlugin>(handler);
    plugin->OnInitialize = [self](TJQPlugin&, IBaseViewThread* view) { self->PluginInitialize(view); };
    plugin->OnTerminate = [self](TJQPlugin&) { self->PluginDone(); };
    return plugin->Unk();
}

void TDM::PluginInitialize(IBaseViewThread* view) {
    const auto parts = std::make_shared<Parts>(view);
    LoadNetworks(parts->view, parts->file);
    TMapWork& map = parts->map;
    parts->directory.Init(
        parts->file.FileRec(), [&map](TCardRec& card) { map.Select(card); }, map);
    map.Init(parts->file.FileRec(), parts->directory.Images());
    m_parts = parts;
}

void TDM::PluginDone() {
    m_parts = nullptr;
}

bool TDM::ShowCardFromFile(const std::wstring& fileName) try {
    const auto parts = m_parts;
    TXMLDocument document;
    TLan lan;
    if (!parts || document.LoadDocument(fileName) != TXMLDocument::Done || !lan.Load(*document.Root()))
        return false;

    TLansFileRec& lans = parts->file.FileRec();
    TCardRec card;
    TConv::SaveLan(lan, card, lans.Addresses);
    TFeatureLoader::LoadFeatures(parts->view, lans.Addresses, false);

    const auto known = std::ranges::find(lans.Cards, card.Title, &TCardRec::Title);
    if (known == lans.Cards.end()) {
        card.Reserved = parts->directory.GetNextCardId();
        parts->directory.ShowCard(lans.Cards.emplace_back(std::move(card)));
        return true;
    }

    // Its marks are those of the old offices.
    parts->map.Unselect();
    parts->map.UnselectOffice(*known);
    card.Reserved = known->Reserved;
    card.Link = known->Link;
    *known = std::move(card);
    parts->directory.ShowCard(*known);
    return true;
} catch (const std::exception&) {
    return false;
}

} // namespace LumoLan
