#include "api/idl/Criteria.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Geometry.h"
#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "plugins/testing/directory/Appearance.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

constexpr const wchar_t* kCriterion = L"test_every";

/// A check mark that its command switches, beside a picture.
class Switch final : public WithAppearance<ICommandAction, ICommandState> {
public:
    Switch(const Host& host, bool& isOn) : WithAppearance(L"Switch", L"Отмечать"), m_host(host), m_isOn(isOn) {}

    HRESULT OnCommand() override { return m_isOn = !m_isOn, S_OK; }
    HRESULT get_Available(VARIANT_BOOL* available) override { return get_Enabled(available); }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override { return *enabled = VARIANT_TRUE, S_OK; }
    HRESULT get_Checked(VARIANT_BOOL* checked) override { return *checked = ToVariantBool(m_isOn), S_OK; }

    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] {
            const auto& factory = m_host.factory;
            const auto fill = Ask(factory, &IVeskObjectFactory::CreateSimpleFillSymbol, SimpleFillStyleSolid,
                                  RGB(220, 60, 40), RGB(220, 60, 40), nullptr);
            return Ask(factory, &IVeskObjectFactory2::CreateRasterSampleOfSymbol,
                       Ask(factory, &IVeskObjectFactory::CreateDevSize, 16, 16), fill);
        });
    }

private:
    const Host& m_host;
    bool& m_isOn;
};

/// One object serves all cards of organisations: it adds a line and a menu to them. With its criterion N, a search
/// finds every Nth organisation. It throws whenever a card is detached.
class Controller final : public Object<IStdDirectoryCustomController, IStdDirectoryCellCustomController,
                                       IStdDirectoryCustomFilterController, IStdDirectoryQuickFilter> {
public:
    explicit Controller(const Host& host) : m_host(host) {}
    ~Controller() override { WriteToJournal(L"attached " + std::to_wstring(m_attached)); }

    void SearchEvery(LONG step) const {
        const auto criteria = Ask(m_host.factory, &IVeskObjectFactory::CreateCriteriaSet, nullptr);
        Tell(criteria, &ICriteriaSet::put_Criterion, kCriterion, step);
        Tell(Ask(m_host.frame, &IBaseViewFrame::get_DirectoryCollection), &IDirectoryCollection::Search, criteria,
             L"Выборка", L"<criterion>выборка</criterion>");
    }

    HRESULT MakeCellController(IStdDirectoryCellInfo*, IStdDirectoryCellCustomController** controller) override {
        Linger(L"MakeCellController");
        return ApiResult(controller, [&] { return this; });
    }

    HRESULT OnAttachToView(IStdDirectoryCellInfo*) override {
        Linger(L"OnAttachToView");
        return ApiCall([&] { ++m_attached; });
    }
    HRESULT OnDetachFromView(IStdDirectoryCellInfo*) override {
        --m_attached;
        Linger(L"OnDetachFromView");
        throw Mishap();
    }
    HRESULT GetImages(CellAdditionalContentType, IStdDirectoryCellInfo*, IRasterSet**) override {
        Linger(L"GetImages");
        return E_NOTIMPL;
    }

    HRESULT MakeAdditionalContent(CellAdditionalContentType type, IStdDirectoryCellInfo*, IDataRow* record,
                                  BSTR* content) override {
        return ApiResult(content, [&] {
            const std::wstring text = L"Запись №" + std::to_wstring(Ask(record, &IDataRow::get_Index)) + L'.';
            if (type == CellAdditionalContentTypePinInfoCardHTML)
                return L"Закреплена: " + text;
            if (type == CellAdditionalContentTypeClipboardRawText)
                return std::wstring(1, L'\0');
            return L"<a href=test>" + text + L"</a>";
        });
    }

    HRESULT OnLink(IStdDirectoryCellInfo*, BSTR link, VARIANT_BOOL* done) override {
        return ApiResult(done, [&] {
            m_host.Note(L"link " + std::wstring(link));
            return BstrView(link) == L"test";
        });
    }

    HRESULT FillContextMenu(IStdDirectoryCellInfo*, BSTR, IMenu* menu) override {
        return ApiCall([&] {
            Tell(menu, &IControlSet::AddControl, MakeObject<Switch>(m_host, m_isMarking).As<IUnknown>());
            AddCommand(Ask(menu, &IMenu::AddSubMenu, L"9000test:0", L"Выборка").Get(), L"Hundred", L"Каждая сотая",
                       [self = ComPtr(this)] { self->SearchEvery(100); });
        });
    }

    HRESULT OnSetCursor(IStdDirectoryCellInfo*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnClick(IStdDirectoryCellInfo*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT HitTest(IStdDirectoryCellInfo*, BSTR, IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

    HRESULT CustomizeQuery(IDirectoryCriteriaHelper* criteria, IStdDirectoryQueryCustomize* query) override {
        return ApiCall([&] {
            if (!Ask(criteria, &IDirectoryCriteriaHelper::get_Exists, kCriterion))
                return;
            m_step = Ask(criteria, &IDirectoryCriteriaHelper::get_Criterion, kCriterion).lVal;
            Tell(query, &IStdDirectoryQueryCustomize::AddFilter, ComPtr(this).As<IUnknown>());
        });
    }

    HRESULT SkipCount(LONG row, LONG* count) override {
        m_host.Note(L"asked " + std::to_wstring(row));
        return ApiResult(count, [&] { return (m_step - row % m_step) % m_step; });
    }

private:
    const Host& m_host;
    int m_attached = 0;
    LONG m_step = 1;
    bool m_isMarking = false;
};

class CardsShare final : public Share {
public:
    explicit CardsShare(Host& host) : m_controller(MakeObject<Controller>(host)) {
        const auto directories = Ask(host.frame, &IBaseViewFrame::get_DirectoryCollection);
        m_container = Ask(directories, &IDirectoryCollection::get_Directory, L"Vesk.DirPage.Org")
                          .As<IStdDirectoryCustomControllerContainer>();
        Tell(m_container, &IStdDirectoryCustomControllerContainer::RegisterController, m_controller.As<IUnknown>());
        if (host.settings.Text(L"search") != L"no")
            m_controller->SearchEvery(50);
    }

    void Terminate() override {
        Tell(m_container, &IStdDirectoryCustomControllerContainer::UnregisterController, m_controller.As<IUnknown>());
    }

private:
    ComPtr<Controller> m_controller;
    ComPtr<IStdDirectoryCustomControllerContainer> m_container;
};

const ShareRegistration<CardsShare> registration(L"cards");

} // namespace
} // namespace TestPlugin
