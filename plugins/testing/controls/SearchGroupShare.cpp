#include "api/idl/Criteria.h"
#include "plugins/testing/controls/Contained.h"
#include "plugins/testing/controls/Square.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

/// A field whose text is the criterion "test_word".
class WordField final : public Contained<ISearchGroupControl> {
public:
    explicit WordField(const Host& host) : Contained(L"Word", L"Слово", CreateControl(host, VeskControlTypeEdit)) {}

    HRESULT get_SearchEnabled(VARIANT_BOOL* enabled) override {
        Linger(L"get_SearchEnabled");
        return ApiResult(enabled, [&] { return !GetText().empty(); });
    }
    HRESULT get_ClearEnabled(VARIANT_BOOL* enabled) override { return get_SearchEnabled(enabled); }
    HRESULT FillCriteriaSet(ICriteriaSet* criteria, VARIANT_BOOL* filled) override {
        return ApiResult(
            filled, [&] { return SUCCEEDED(Tell(criteria, &ICriteriaSet::put_Criterion, L"test_word", GetText())); });
    }
    HRESULT get_SearchDescription(BSTR* description) override {
        return ApiResult(description, [] { return std::wstring(L"<criterion>Своё слово</criterion>"); });
    }
    HRESULT get_SearchCaption(BSTR* caption) override {
        return ApiResult(caption, [&] { return GetText(); });
    }
    HRESULT Clear() override { return GetHolder()->put_EditText(nullptr); }

private:
    ComPtr<IVeskControlEditTextHolder> GetHolder() const { return GetControl().As<IVeskControlEditTextHolder>(); }
    std::wstring GetText() const { return Ask(GetHolder(), &IVeskControlEditTextHolder::get_EditText); }
};

class SearchGroupShare final : public Share {
public:
    explicit SearchGroupShare(const Host& host) {
        const auto tab = CreateTab(host, L"Test.Searching", L"Свой поиск");
        const auto group = Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeSearch, L"Test.Search", L"1", L"По слову");
        Tell(group.As<ISearchRibbonGroup>(), &ISearchRibbonGroup::SetSearchButtonTooltips, L"Искать слово", BSTR());
        Tell(group.As<ISearchRibbonGroup>(), &ISearchRibbonGroup::SetGroupImage, MakeSquare(host, 48));
        Tell(group.As<IRibbonGroup2>(), &IRibbonGroup2::putref_OptionsCommand,
             MakeObject<Square>(host, L"SearchOptions", L"Параметры поиска", 16).As<IUnknown>());
        Tell(group.As<IControlSet>(), &IControlSet::AddControl, MakeObject<WordField>(host).As<IUnknown>());
    }
};

const ShareRegistration<SearchGroupShare> registration(L"search");

} // namespace
} // namespace TestPlugin
