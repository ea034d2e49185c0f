#include "directory/pane/DirectoryPage.h"

#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CityFileWatch.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "directory/cells/IDirectoryOfferCell.h"
#include "directory/cells/TemplateCell.h"
#include "directory/own/OwnDirectory.h"
#include "directory/pane/DirectoryPane.h"
#include "directory/plugins/PluginDirectory.h"
#include "directory/plugins/VeskDirectoryService.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskPaintManager.h"

using namespace VeskCore;
using Controller = IDirectoryViewCellController;

namespace {

constexpr int kCountHeight = 24;
constexpr int kCountPadding = 8;
/// A plug-in's cursor may never come to an end.
constexpr std::size_t kMostOfPlugin = 100'000;

/// A failure of one directory costs only its page. Whether the work was done.
template <class Work>
bool LogFailure(const std::wstring& pageTag, Work work) {
    using Error = VeskLog::Log<VeskLog::ERROR>;
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        Error(L"DirectoryPage") << pageTag << ": " << error.what();
    } catch (...) {
        Error(L"DirectoryPage") << pageTag << ": unknown error";
    }
    return false;
}

void Drain(const ComPtr<IDirectorySearchCursor>& cursor, const DirectoryPane& pane, std::size_t most,
           CellControllers& cells) {
    while (cursor && cells.size() < most && !pane.IsCityClosing()) {
        ComPtr<Controller> cell;
        if (Tell(cursor, &IDirectorySearchCursor::Next, cell.Receive()) != S_OK || !cell)
            break;
        cells.push_back(std::move(cell));
    }
}

bool IsFilteredOut(const ComPtr<Controller>& cell) {
    const auto filtered = cell.As<Private::IDirectoryFilteredCell>();
    return filtered && filtered->IsFilteredOut();
}

bool Counts(const ComPtr<Controller>& cell) {
    const auto properties = cell.As<IDirectoryViewCellControllerProp>();
    LONG flags = 0;
    return !properties || FAILED(properties->get_Flags(&flags)) ||
           !(flags & DirectoryViewCellControllerFlagNonCountable);
}

ComPtr<Private::IDirectoryInternal> AsInternal(const ComPtr<IDirectory>& directory) {
    const auto own = directory.As<Private::IDirectoryInternal>();
    return own ? own : AdaptPluginDirectory(directory.As<IDirectoryCustom>());
}

/// A plug-in's directory names it in the property "Vesk.HelpPage".
std::wstring ReadHelpPage(const ComPtr<IUnknown>& directory) {
    const auto properties = directory.As<IPropertySet>();
    Variant page;
    if (!properties || properties->get_Property(Bstr(L"Vesk.HelpPage").Get(), page.Receive()) != S_OK)
        return {};
    return page.vt == VT_BSTR ? std::wstring(BstrView(page.bstrVal)) : std::wstring();
}

} // namespace

DirectoryPage::DirectoryPage(DirectoryPane& pane, const ComPtr<IDirectory>& directory)
    : PanePage(pane, directory), m_directory(AsInternal(directory)), m_grid(pane.GetContext(), Handle()) {
    SetResults(nullptr);
}

DirectoryPage::~DirectoryPage() = default;

bool DirectoryPage::CanSwitchOff() const {
    const auto custom = GetObject().As<IDirectoryCustom>();
    VARIANT_BOOL removable = VARIANT_FALSE;
    const HRESULT asked = custom ? custom->get_CanRemove(&removable) : S_FALSE;
    return asked == RPC_E_DISCONNECTED || (SUCCEEDED(asked) && removable);
}

void DirectoryPage::OfferService() {
    const auto extended = GetObject().As<IDirectoryEx>();
    if (!extended)
        return;
    m_service = std::make_unique<VeskDirectoryService>(GetPane().GetContext(), Handle(), [this] { Layout(); });
    extended->SetDirectoryService(m_service->GetCOMObject().Get());
}

int DirectoryPage::GetMinWidth() const {
    return m_directory ? m_directory->GetMinWidth() : 0;
}

void DirectoryPage::Close() {
    SetResults(nullptr);
    ShowCells({}, GridPosition{});
    m_service.reset();
    if (const auto directory = std::exchange(m_directory, nullptr))
        LogFailure(GetTag(), [&] { directory->Close(); });
    PanePage::Close();
}

PageResults DirectoryPage::Search(const SearchQuery& query) {
    CityFileWatch& file = GetPane().GetContext().GetFileWatch();
    const auto directory = m_directory;
    const bool isPlugins = static_cast<bool>(GetObject().As<IDirectoryCustom>());
    const auto cells = std::make_shared<CellControllers>();
    PageResults results{.cells = cells};
    const bool isWhole = LogFailure(GetTag(), [&] {
        Drain(directory ? directory->Search(query.criteria) : nullptr, GetPane(), isPlugins ? kMostOfPlugin : SIZE_MAX,
              *cells);
        if (!cells->empty())
            results.state = directory->GetState();
    });

    const wchar_t* notice = !isWhole ? L"plugin_failed.html" : cells->empty() ? L"no_results.html" : nullptr;
    if (!file.IsIntact() || (!isWhole && !isPlugins)) {
        file.OfferAgain();
        cells->clear();
        results.state = {};
        notice = L"search_failed.html";
    }
    if (results.state.vt == VT_EMPTY)
        RestoreState(results);
    if (notice && m_directory)
        LogFailure(GetTag(), [&] { AddNotice(*cells, notice, query); });
    return results;
}

void DirectoryPage::AddNotice(CellControllers& cells, const wchar_t* templateName, const SearchQuery& query) const {
    const bool namesSought = cells.empty() && !IsInitialSearch(query.criteria);
    const std::wstring sought = namesSought ? query.MakePlainText(false) : std::wstring();
    cells.insert(cells.begin(), CreateNoResultsCell(GetPane().GetContext().GetCity(), sought, templateName));
}

void DirectoryPage::RestoreState(const PageResults& results) {
    const auto directory = m_directory;
    if (!directory)
        return;

    LogFailure(GetTag(), [&] {
        if (results.state.vt == VT_EMPTY)
            directory->ResetState();
        else
            directory->RestoreState(results.state);
    });
}

void DirectoryPage::SetResults(std::shared_ptr<const CellControllers> cells) {
    m_results = cells ? std::move(cells) : std::make_shared<CellControllers>();
    Recount();
}

void DirectoryPage::Recount() {
    const auto results = m_results;
    auto passed = results;
    if (std::ranges::any_of(*results, IsFilteredOut)) {
        auto rest = std::make_shared<CellControllers>();
        std::ranges::remove_copy_if(*results, std::back_inserter(*rest), IsFilteredOut);
        passed = std::move(rest);
    }
    const auto count = static_cast<int>(std::ranges::count_if(*passed, Counts));
    // Other results may have come while a card's owner was asked.
    if (m_results != results)
        return;
    m_passed = std::move(passed);
    m_count = count;

    // A search that has found nothing says so on a card. When the filters leave nothing, the line stays above them.
    const bool hasFound = m_count > 0 || m_passed != m_results;
    m_countText = hasFound && m_directory ? m_directory->FormatResultCount(m_count) : std::wstring();
}

bool DirectoryPage::HasOffer() const {
    return std::ranges::any_of(*m_passed, [](const auto& cell) {
        return static_cast<bool>(cell.template As<Private::IDirectoryOfferCell>());
    });
}

bool DirectoryPage::HasPlacesBesideRubric() const {
    return std::ranges::any_of(*m_passed, [](const auto& cell) {
        const auto place = cell.template As<Private::IDirectoryMapObjViewCellController>();
        return place && place->IsBesideRubric();
    });
}

void DirectoryPage::ShowCells(CellControllers announcements, std::optional<GridPosition> position) {
    Layout();
    m_grid.SetCells(std::move(announcements), m_passed, position);
}

void DirectoryPage::ShowLoneMapObject(bool evenIfSearchHit) const {
    if (m_count != 1)
        return;

    const auto cells = m_passed; // a card's owner may bring others when he is asked
    const auto cell = std::ranges::find_if(*cells, Counts);
    const auto object = cell == cells->end() ? nullptr : cell->As<Private::IDirectoryMapObjViewCellController>();
    if (object && (evenIfSearchHit || !object->IsSearchHit()))
        LogFailure(GetTag(), [&] { object->ShowOnMap(); });
}

LRESULT DirectoryPage::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: Layout(); return 0;
    case WM_PAINT: OnPaint(); return 0;
    case WM_SETFOCUS: SetFocus(m_grid.Handle()); return 0;
    case WM_GETHELPPAGE: HelpPageOf(lParam) = ReadHelpPage(GetObject()); return 0;
    }
    return PanePage::OnMessage(message, wParam, lParam);
}

RECT DirectoryPage::GetCountRect() const {
    const int width = ClientRectOf(Handle()).right;
    const int top = m_service ? m_service->GetToolBar().CalcSize(width).cy : 0;
    return {0, top, width, top + (m_countText.empty() ? 0 : kCountHeight)};
}

void DirectoryPage::Layout() {
    if (!Handle())
        return;

    const RECT count = GetCountRect();
    if (m_service)
        MoveWindowTo(m_service->GetToolBar().Handle(), {0, 0, count.right, count.top});
    MoveWindowTo(m_grid.Handle(), {0, count.bottom, count.right, ClientRectOf(Handle()).bottom});
    InvalidateRect(Handle(), &count, FALSE);
}

void DirectoryPage::OnPaint() {
    const PaintScope dc(Handle());
    if (m_countText.empty())
        return;

    const VeskPaintManager& look = GetVeskPaintManager();
    const RECT rect = GetCountRect();
    FillSolidRect(dc, rect, look.GetColours().surface);
    FillSolidRect(dc, {0, rect.bottom - 1, rect.right, rect.bottom}, look.GetColours().line);
    look.DrawLine(dc, m_countText, {kCountPadding, rect.top, rect.right - kCountPadding, rect.bottom - 1},
                  look.GetColours().mutedText, BarFont::Small);
}
