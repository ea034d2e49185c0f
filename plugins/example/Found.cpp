// A plug-in with a page of its own. The button there takes down the houses that the last search has found; the page's
// card lists them, and each can be struck out. They are kept in a file for each city.

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/idl/Commands.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Map.h"
#include "api/idl/Menus.h"
#include "api/idl/Plugins.h"
#include "api/util/ApiCall.h"
#include "platform/files/FileContent.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/objects/Object.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <sstream>
#include <vector>

using namespace VeskCore;

constexpr auto kInfo = L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api></requirements>"
                       L"</vesk_plugin_info>";
constexpr auto kLook = L"<style>p {margin: 8px} td {padding: 4px 8px} a {color: #c00000}</style>";

std::wstring ToHtml(const std::wstring& text) {
    std::wstring html;
    for (const wchar_t each : text)
        html += each == L'<' ? L"&lt;" : each == L'&' ? L"&amp;" : std::wstring(1, each);
    return html;
}

/// One card for the whole list, so that a change needs no new search.
struct Card : Object<IDirectoryViewCellController, IDirectoryViewCellControllerProp, IDirectoryHTMLViewCellController> {
    explicit Card(std::wstring path) : file(std::move(path)) {
        std::istringstream lines(Platform::ReadFileContent(file).value_or(""));
        for (std::string line; std::getline(lines, line);)
            houses.push_back(Platform::FromUtf8(line));
    }

    void Add(const std::wstring& house) {
        if (std::ranges::count(houses, house) == 0)
            houses.push_back(house);
    }

    void Save() const {
        std::string lines;
        for (const std::wstring& house : houses)
            lines += Platform::ToUtf8(house) + '\n';
        Platform::ReplaceFileContent(file, lines);
    }

    /// While it isn't in the page there is nothing to do: its content is asked for when it comes back.
    void ShowChange() const {
        if (cell)
            Tell(cell, &IDirectoryHTMLViewCell::Update);
    }

    HRESULT OnAttach(IDirectoryViewCell* shown) override {
        return ApiCall([&] { cell = QueryAs<IDirectoryHTMLViewCell>(shown); });
    }
    HRESULT OnDetach() override { return cell = nullptr, S_OK; }

    // It is no result of a search.
    HRESULT get_Flags(LONG* flags) override { return *flags = DirectoryViewCellControllerFlagNonCountable, S_OK; }
    HRESULT put_Flags(LONG) override { return S_OK; }

    HRESULT MakeContent(BSTR* html) override {
        return ApiResult(html, [&] {
            std::wstring rows;
            for (std::size_t number = 0; number < houses.size(); ++number)
                rows += L"<tr><td width=100%>" + ToHtml(houses[number]) + L"<td><a href=\"" + std::to_wstring(number) +
                        L"\">убрать</a>";
            return kLook + (rows.empty() ? L"<p>Здесь пока ничего нет." : L"<table width=100%>" + rows + L"</table>");
        });
    }
    HRESULT OnLink(BSTR number) override {
        return ApiCall([&] {
            houses.erase(houses.begin() + std::stol(std::wstring(BstrView(number))));
            Save();
            ShowChange();
        });
    }
    HRESULT get_Images(IRasterSet** images) override { return *images = nullptr, S_FALSE; }
    HRESULT OnSetCursor(BSTR, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }
    HRESULT OnClick(BSTR) override { return S_OK; }
    HRESULT FillContextMenu(BSTR, IMenu*) override { return S_OK; }
    HRESULT HitTest(BSTR, IHitTestFill*, VARIANT_BOOL* done) override { return *done = VARIANT_FALSE, S_OK; }

    const std::wstring file;
    std::vector<std::wstring> houses;
    ComPtr<IDirectoryHTMLViewCell> cell;
};

/// Gives the program the card, and then nothing more.
struct Cursor : Object<IDirectorySearchCursor> {
    explicit Cursor(ComPtr<Card> card) : card(std::move(card)) {}

    HRESULT Next(IDirectoryViewCellController** next) override {
        return ApiResult(next, [&] { return FalseIfNull(std::exchange(card, nullptr)); });
    }

    ComPtr<Card> card;
};

struct Page : Object<IDirectoryCustom, IDirectoryEx, IControlAppearance, IControlPlacement> {
    Page(ComPtr<Card> card, ComPtr<ICommandAction> button) : card(std::move(card)), button(std::move(button)) {}

    HRESULT get_Tag(BSTR* tag) override { return *tag = SysAllocString(L"Example.Found"), S_OK; }
    HRESULT get_Caption(BSTR* text) override { return *text = SysAllocString(L"Найденное"), S_OK; }
    HRESULT get_Description(BSTR* text) override { return get_Caption(text); }
    HRESULT get_Icon(IUnknown** icon) override { return *icon = nullptr, S_FALSE; }
    HRESULT get_PlacementCode(BSTR* code) override { return *code = SysAllocString(L"0040Example"), S_OK; }

    HRESULT get_CanRemove(VARIANT_BOOL* can) override { return *can = VARIANT_TRUE, S_OK; }
    HRESULT get_MinWidth(LONG* width) override { return *width = 0, S_OK; }
    HRESULT get_ViewCellFactory(IDirectoryViewCellFactory** factory) override { return *factory = nullptr, S_FALSE; }
    HRESULT Search(ICriteriaSet*, IDirectorySearchCursor** cursor) override {
        return ApiResult(cursor, [&] { return MakeObject<Cursor>(card); });
    }
    HRESULT SetDirectoryService(IDirectoryService* service) override {
        return ApiCall(
            [&] { Tell(Ask(service, &IDirectoryService::get_PersonalToolbar), &IControlSet::AddControl, button); });
    }

    const ComPtr<Card> card;
    const ComPtr<ICommandAction> button;
};

/// The plug-in is the page's button too.
struct Found : Object<IVeskPlugin, IVeskPluginInfo, ICommandAction, IControlAppearance> {
    HRESULT get_XMLInfo(BSTR* info) override { return *info = SysAllocString(kInfo), S_OK; }
    HRESULT get_Tag(BSTR* tag) override { return *tag = SysAllocString(L"Example.TakeDown"), S_OK; }
    HRESULT get_Caption(BSTR* text) override { return *text = SysAllocString(L"Записать найденное"), S_OK; }
    HRESULT get_Description(BSTR* text) override { return get_Caption(text); }
    HRESULT get_Icon(IUnknown** icon) override { return *icon = nullptr, S_FALSE; }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        return ApiCall([&] {
            const auto city = Ask(Ask(view, &IBaseViewThread::get_BaseReference), &IBaseReference::get_Name);
            const auto folder = Platform::UserDataFolder() / "Example/Found";
            std::filesystem::create_directories(folder);
            card = MakeObject<Card>(Platform::FromUtf8(folder.string()) + L'/' + Platform::FileNameOf(city, L".txt"));

            const auto frame = Ask(view, &IBaseViewThread::get_Frame);
            map = Ask(frame, &IBaseViewFrame::get_Map);
            Tell(Ask(frame, &IBaseViewFrame::get_DirectoryCollection), &IDirectoryCollection::AddDirectory,
                 MakeObject<Page>(card, this));
        });
    }

    /// After a search, the houses of what it has found are selected on the map.
    HRESULT OnCommand() override {
        return ApiCall([&] {
            const auto selection = Ask(map, &IMap::GetSelection, L"", VARIANT_FALSE);
            for (LONG index = 0; index < Ask(selection, &ISelection::get_Count); ++index) {
                const auto row = Ask(selection, &ISelection::get_Feature, index).As<IDataRow>();
                if (Ask(row, &IDataRow::get_Type) != L"vesk_map_building")
                    continue;
                const std::wstring street = Ask(row, &IDataRow::get_Value, L"street_1").AsText();
                const std::wstring number = Ask(row, &IDataRow::get_Value, L"number_1").AsText();
                card->Add(number.empty() ? street : street + L", " + number);
            }
            card->Save();
            card->ShowChange();
        });
    }

    HRESULT Terminate() override { return S_OK; }

    ComPtr<IMap> map;
    ComPtr<Card> card;
};

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return MakeObject<Found>().As<IUnknown>(); });
}
