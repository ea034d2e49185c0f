#include "api/idl/Criteria.h"
#include "api/idl/Directory.h"
#include "api/idl/Geometry.h"
#include "api/idl/ToolTips.h"
#include "platform/windows/Controls.h"
#include "platform/windows/WindowObject.h"
#include "plugins/testing/controls/Contained.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

/// A card that names a criterion, and can be expanded, copied and printed.
class Cell final : public Object<IDirectoryViewCellController, IDirectoryHTMLViewCellController,
                                 IDirectoryExpandableViewCellController, IDirectoryClipboardViewCellController,
                                 IDirectoryPrintableViewCellController> {
public:
    Cell(const Host& host, const std::wstring& criterion) : m_host(host), m_text(L"Критерий " + criterion) {}

    HRESULT OnAttach(IDirectoryViewCell* cell) override {
        return ApiCall([&] { m_cell = cell; });
    }
    HRESULT OnDetach() override {
        return ApiCall([&] { m_cell = nullptr; });
    }

    HRESULT MakeContent(BSTR* html) override {
        return ApiResult(html, [&] {
            return L"<p id=title>" + m_text + L"</p>" + (m_expanded ? L"<a href=more>Подробности</a>" : L"");
        });
    }
    HRESULT get_Images(IRasterSet**) override { return E_NOTIMPL; }
    HRESULT OnSetCursor(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { m_host.Note(L"link " + std::wstring(link)); });
    }
    HRESULT OnClick(BSTR) override { return E_NOTIMPL; }
    HRESULT FillContextMenu(BSTR, IMenu*) override { return E_NOTIMPL; }
    HRESULT HitTest(BSTR, IHitTestFill* tip, VARIANT_BOOL* done) override {
        return ApiResult(done, [&] { return Tell(tip, &IHitTestFill::SetCaption, L"Подсказка модуля") == S_OK; });
    }

    HRESULT get_CanExpand(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return !m_expanded; });
    }
    HRESULT get_CanCollapse(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return m_expanded; });
    }
    HRESULT Expand() override { return SetExpanded(true); }
    HRESULT Collapse() override { return SetExpanded(false); }

    HRESULT MakeClipboardContentText(BSTR* text) override {
        return ApiResult(text, [&] { return m_text; });
    }
    HRESULT MakeClipboardContentHTML(BSTR* html) override { return MakeContent(html); }

    HRESULT get_CanPrint(VARIANT_BOOL* can) override {
        return ApiResult(can, [] { return true; });
    }
    HRESULT MakePrintContent(BSTR* html) override { return MakeContent(html); }
    HRESULT get_PrintImages(IRasterSet** images) override {
        return ApiCall(images, [] { return S_FALSE; });
    }

private:
    HRESULT SetExpanded(bool expanded) {
        m_expanded = expanded;
        return Tell(m_cell.As<IDirectoryHTMLViewCell>(), &IDirectoryHTMLViewCell::Update);
    }

    const Host& m_host;
    std::wstring m_text;
    ComPtr<IDirectoryViewCell> m_cell;
    bool m_expanded = false;
};

class Cursor final : public Object<IDirectorySearchCursor> {
public:
    Cursor(const Host& host, ICriteriaSet* criteria) : m_host(host), m_criteria(criteria) {}

    HRESULT Next(IDirectoryViewCellController** cell) override {
        return ApiResult(cell, [&]() -> std::optional<ComPtr<Cell>> {
            Linger(L"Next");
            if (m_next == Ask(m_criteria, &ICriteriaSet::get_Count))
                return std::nullopt;
            return MakeObject<Cell>(m_host, Ask(m_criteria, &ICriteriaSet::get_CriterionName, m_next++));
        });
    }

private:
    const Host& m_host;
    ComPtr<ICriteriaSet> m_criteria;
    LONG m_next = 0;
};

/// Finds a card for each criterion of a search.
class Directory final : public WithAppearance<IDirectoryCustom, IDirectoryEx> {
public:
    explicit Directory(const Host& host) : WithAppearance(L"Directory", L"Критерии"), m_host(host) {}

    HRESULT get_CanRemove(VARIANT_BOOL* can) override {
        return ApiResult(can, [] { return true; });
    }
    HRESULT get_MinWidth(LONG* width) override {
        return ApiResult(width, [] { return 0; });
    }
    HRESULT get_ViewCellFactory(IDirectoryViewCellFactory** factory) override {
        return m_host.factory->get_DirectoryHTMLViewCellFactory(factory);
    }
    HRESULT Search(ICriteriaSet* criteria, IDirectorySearchCursor** cursor) override {
        return ApiResult(cursor, [&] {
            NoteArea(criteria);
            Linger(L"Search");
            return MakeObject<Cursor>(m_host, criteria);
        });
    }

    HRESULT SetDirectoryService(IDirectoryService* service) override {
        return ApiCall([&] {
            const auto toolBar = Ask(service, &IDirectoryService::get_PersonalToolbar);
            AddCommand(toolBar.Get(), L"Tool", L"Своя кнопка", [&host = m_host] { host.Note(L"tool"); });
            const auto field = CreateControl(m_host, VeskControlTypeEdit);
            Tell(toolBar, &IControlSet::AddControl, MakeObject<Contained<>>(L"ToolField", L"", field).As<IUnknown>());
        });
    }

private:
    /// Which of two points, 200 metres apart, lie in the area that is searched.
    void NoteArea(ICriteriaSet* criteria) const {
        const Variant area = Ask(criteria, &ICriteriaSet::get_Criterion, L"vesk_spatial");
        if (area.vt != VT_UNKNOWN)
            return;
        for (const int x : {549'000, 569'000}) {
            const auto point = Ask(m_host.factory, &IVeskObjectFactory::CreateMapPoint, x, 574'300);
            const bool inside = Ask(QueryAs<ISpatialFilter>(area.punkVal), &ISpatialFilter::Check, point);
            m_host.Note((inside ? L"inside " : L"outside ") + std::to_wstring(x));
        }
    }

    const Host& m_host;
};

/// A window of its own, which notes the keys that it gets.
class Page final : public WithAppearance<ICustomPage, ICustomPageControl> {
public:
    explicit Page(const Host& host) : WithAppearance(L"Page", L"Своя страница"), m_host(host) {}
    ~Page() { WriteToJournal(L"no page"); }

    HRESULT get_CanRemove(VARIANT_BOOL* can) override {
        return ApiResult(can, [] { return true; });
    }
    HRESULT get_Control(IUnknown** control) override {
        m_host.Note(L"control");
        return QueryInterface(IUnknown::kIid, reinterpret_cast<void**>(control));
    }

    HRESULT CreateControlWindow(HWND parent, HWND* window) override {
        const auto procedure = [this](HWND own, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_KEYDOWN) {
                Linger(L"WM_KEYDOWN");
                m_host.Note(L"key " + std::to_wstring(wParam));
            }
            return DefWindowProcW(own, message, wParam, lParam);
        };
        m_window.emplace(procedure, WindowOptions{.style = WS_CHILD, .parent = parent});
        return ApiResult(window, [&] { return m_window->Handle(); });
    }

private:
    const Host& m_host;
    std::optional<CallbackWindow> m_window;
};

class PagesShare final : public Share {
public:
    explicit PagesShare(Host& host)
        : m_directories(Ask(host.frame, &IBaseViewFrame::get_DirectoryCollection)),
          m_pages(Ask(host.frame, &IBaseViewFrame::get_CustomPageCollection)), m_directory(MakeObject<Directory>(host)),
          m_page(MakeObject<Page>(host)) {
        Tell(m_directories, &IDirectoryCollection::AddDirectory, m_directory);
        Tell(m_pages, &ICustomPageCollection::AddPage, m_page);
    }

    void Terminate() override {
        Tell(m_pages, &ICustomPageCollection::RemovePage, m_page);
        Tell(m_directories, &IDirectoryCollection::RemoveDirectory, m_directory);
    }

private:
    ComPtr<IDirectoryCollection> m_directories;
    ComPtr<ICustomPageCollection> m_pages;
    ComPtr<Directory> m_directory;
    ComPtr<Page> m_page;
};

const ShareRegistration<PagesShare> registration(L"pages");

} // namespace
} // namespace TestPlugin
