#include "plugins/lan/directory/TDirWork.h"

#include "platform/programs/Resources.h"
#include "plugins/lan/directory/TCardCtr.h"
#include "plugins/lan/directory/TOrgCtr.h"
#include "plugins/lan/map/TMapWork.h"
#include "plugins/lan/search/NetworkSearch.h"

using namespace VeskCore;

namespace LumoLan {

/// Of the networks' editor, a plug-in of its own. In the unnamed namespace the compiler would rule out that a class has
/// it.
struct IEditor : IUnknown {
    static constexpr IID kIid{0x8021F8DD, 0x2A18, 0x482D, {0x85, 0x22, 0xDF, 0x1C, 0x2A, 0xD7, 0xD6, 0x3F}};
    virtual HRESULT Open() = 0;
};

namespace {

struct Picture {
    const wchar_t* name;
    const wchar_t* resource;
};

constexpr Picture kPictures[] = {
    {L"r_lumolan_address", L"address16"}, {L"r_lumolan_phone", L"phone16"},     {L"r_lumolan_fax", L"fax16"},
    {L"r_lumolan_mail", L"mail16"},       {L"r_lumolan_site", L"site16"},       {L"r_lumolan_plus", L"plus16"},
    {L"r_lumolan_minus", L"minus16"},     {L"r_lumolan_comment", L"comment16"}, {L"r_lumolan_list", L"list16"},
    {L"r_lumolan_netrot1", L"net_rot1"},  {L"r_lumolan_netrot2", L"net_rot2"},  {L"r_lumolan_netblue1", L"net_blue1"},
    {L"r_lumolan_netblue2", L"net_blue2"}};

constexpr const wchar_t* kEditorTag = L"LUMOLANEDITOR2PLUGIN";

ComPtr<IRaster> LoadPicture(const TJQBaseView& view, const wchar_t* resource) {
    return TRaster(view.Factory().Get(), std::wstring(resource), RT_RCDATA).Raster;
}

ComPtr<TJQCommand> MakeCommand(const TJQControlSettings& settings) {
    auto command = Create<TJQCommand>();
    command->TJQControlSettings::operator=(settings);
    return command;
}

} // namespace

TDirWork::TDirWork(TJQBaseView& view) : m_view(view) {}

TDirWork::~TDirWork() {
    Done();
}

void TDirWork::Init(TLansFileRec& lans, std::function<void(TCardRec&)> onCard, TMapWork& map) {
    m_lans = &lans;
    m_map = &map;
    m_onCard = std::move(onCard);
    m_cards.emplace();

    CreateImages();
    CreateDirectory();
    HookIntoOrganisations();
    if (!lans.Cards.empty())
        AddDirectory();
    m_view.OnFocusEnter = [this](TJQBaseView& view) {
        view.OnFocusEnter = nullptr;
        AddEditor();
    };
}

void TDirWork::Done() noexcept {
    if (!m_lans)
        return;

    m_timer.Stop();
    m_view.OnFocusEnter = nullptr;
    if (m_isAdded) {
        // The city may be closing, and some of it be gone already.
        ApiCall([&] {
            TJQControlSet toolBar(m_directory->ToolBar);
            if (m_editor)
                toolBar.RemoveControl(m_editor->Unk());
            toolBar.RemoveControl(m_showAll->Unk());
        });
        ApiCall([&] { m_view.Directories().Remove(m_directory.Get()); });
    }
    m_isAdded = false;
    ReleaseImplementor(m_editor);
    ReleaseImplementor(m_showAll);
    ReleaseImplementor(m_directory);

    if (m_organisations)
        m_organisations->UnregisterController(m_orgController->Unk());
    m_organisations = nullptr;
    ReleaseImplementor(m_orgController);

    m_cards.reset();
    m_selectedCard = nullptr;
    m_images.reset();
    m_onCard = nullptr;
    m_lans = nullptr;
}

void TDirWork::CreateImages() {
    m_images.emplace(Ask(m_view.Factory(), &IVeskObjectFactory::CreateRasterSet));
    for (const auto& [name, resource] : kPictures)
        m_images->Append(name, LoadPicture(m_view, resource));

    m_nextId = 0;
    for (TCardRec& card : m_lans->Cards) {
        card.Reserved = GetNextCardId();
        TakeLogo(card);
    }
}

/// A bad logo costs the card its picture.
void TDirWork::TakeLogo(const TCardRec& card) {
    m_images->Remove(card.Reserved);
    ApiCall([&] {
        if (const auto logo = TRaster(m_view.Factory().Get(), std::string_view(card.Icon)).Raster)
            m_images->Append(card.Reserved, logo);
    });
}

void TDirWork::CreateDirectory() {
    const auto icon = Ask(m_view.Factory(), &IVeskObjectFactory::CreateRasterBag);
    for (const wchar_t* resource : {L"main16", L"main32"})
        Tell(icon, &IRasterBag::Add, LoadPicture(m_view, resource));

    m_directory = Create<TJQDirectoryEx>();
    m_directory->TJQControlSettings::operator=({.Tag = L"LumoLan3.Directory",
                                                .Caption = L"Компьютерные сети",
                                                .Desc = L"Справочник локальных компьютерных сетей города.",
                                                .Placement = L"1010LumoLan2Directory",
                                                .Icon = icon,
                                                .HelpPage = L"networks.html"});
    m_directory->OnGetFactory = [this](auto&, ComPtr<IDirectoryViewCellFactory>& factory) {
        factory = Ask(m_view.Factory(), &IVeskObjectFactory::get_DirectoryHTMLViewCellFactory);
    };
    m_directory->OnSearch = [this](auto&, ICriteriaSet* criteria, ComPtr<IDirectorySearchCursor>& cursor) {
        cursor = DoSearch(criteria);
    };

    m_showAll = MakeCommand({.Tag = L"LumoLan3.ShowAllCmd",
                             .Caption = L"Показать все сети",
                             .Desc = L"Показать все компьютерные сети в справочнике.",
                             .Placement = L"0010LumoLan2Cmd:1",
                             .Icon = LoadPicture(m_view, L"ShowAll16")});
    m_showAll->OnClick = [this](auto&) {
        SearchNetworks(m_view, {.criterion = L"lumolan_all",
                                .value = LONG{0},
                                .caption = L"Показать все карточки",
                                .subject = L"Поиск компьютерных сетей.",
                                .description = L"\"Показать карточки всех сетей\""});
    };
}

void TDirWork::AddDirectory() {
    if (std::exchange(m_isAdded, true))
        return;
    m_view.Directories().Append(m_directory.Get());
    TJQControlSet(m_directory->ToolBar).AppendControl(m_showAll->Unk());
}

void TDirWork::AddEditor() {
    if (!m_view.PluginManager().FindPlugin(kEditorTag))
        return;

    m_editor = MakeCommand({.Tag = L"LumoLan3.EditorCmd",
                            .Caption = L"Открыть редактор",
                            .Desc = L"Открыть редактор компьютерных сетей.",
                            .Placement = L"0010LumoLan2Cmd:2",
                            .Icon = LoadPicture(m_view, L"Editor16")});
    m_editor->OnClick = [this](auto&) {
        if (const auto editor = m_view.PluginManager().FindPlugin(kEditorTag).As<IEditor>())
            editor->Open();
    };
    AddDirectory();
    TJQControlSet(m_directory->ToolBar).AppendControl(m_editor->Unk());
}

/// A program without that directory lists the networks all the same.
void TDirWork::HookIntoOrganisations() {
    ApiCall([&] {
        m_organisations =
            m_view.Directories().FindDirectory(L"Vesk.DirPage.Org").As<IStdDirectoryCustomControllerContainer>();
    });
    if (!m_organisations)
        return;
    m_orgController = Create<TOrgCtr>(*m_lans, m_images->RasterSet, [this](TCardRec& card) { ShowCardOfOrg(card); });
    m_organisations->RegisterController(m_orgController->Unk());
}

/// The program searches when it is done with the click, and then shows the page of the firms.
void TDirWork::ShowCardOfOrg(TCardRec& card) {
    SearchNetworks(m_view, {.criterion = L"vesk_name",
                            .value = card.VeskOrgName,
                            .caption = L"Поиск карточки организации " + card.VeskOrgName,
                            .subject = L"Показать карточку компьютерной сети",
                            .description = L"\"" + card.Title + L"\" организации \"" + card.VeskOrgName + L"\""});
    m_timer.Start([this, &card] {
        m_view.Directories().SetActiveDirectory(m_directory.Get());
        if (card.Link)
            card.Link->Expand();
    });
}

void TDirWork::ShowCard(const TCardRec& card) {
    TakeLogo(card);
    AddDirectory();
    ListNetworks(m_view, {.value = L"*" + card.Reserved,
                          .caption = L"Показать карточку " + card.Title,
                          .subject = L"Поиск компьютерной сети",
                          .description = card.Title});
}

} // namespace LumoLan
