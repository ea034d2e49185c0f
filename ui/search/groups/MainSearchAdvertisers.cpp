#include "ui/search/groups/MainSearchAdvertisers.h"

#include "api/idl/Criteria.h"
#include "api/idl/Ribbon.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/SearchKeywords.h"
#include "strings/SearchGroupText.h"

using namespace VeskCore;

namespace {

constexpr int kIcon = 380;

class MainSearchAdvertisers final : public ExtendedObject<VeskUtil::VisibleStateCommandBase, ISearchGroupControl> {
public:
    MainSearchAdvertisers() {
        Init(L"100SearchGroup:850Adv", L"Vesk.Internal.Advertisers", SearchGroupText::kAdvertisers, {},
             GetDefaultRasterLoader().CreateRaster(kIcon));
    }

    HRESULT get_SearchEnabled(VARIANT_BOOL* enabled) override { return get_Checked(enabled); }
    HRESULT get_ClearEnabled(VARIANT_BOOL* enabled) override { return get_Checked(enabled); }

    HRESULT FillCriteriaSet(ICriteriaSet* criteria, VARIANT_BOOL* filled) override {
        if (!criteria)
            return E_INVALIDARG;
        return ApiCall(filled, [&] {
            if (!m_on)
                return S_FALSE;
            Tell(criteria, &ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_org_advertisers_, true);
            *filled = VARIANT_TRUE;
            return S_OK;
        });
    }

    HRESULT get_SearchDescription(BSTR* description) override {
        return ApiResult(description, [] { return LoadStringResource(SearchGroupText::kAdvertisersCriterion); });
    }

    HRESULT get_SearchCaption(BSTR* caption) override {
        return ApiResult(caption, [] { return LoadStringResource(SearchGroupText::kAdvertisers); });
    }

    HRESULT Clear() override {
        m_on = false;
        return S_OK;
    }

private:
    void Execute() override { m_on = !m_on; }
    bool IsChecked() const override { return m_on; }

    bool m_on = false;
};

} // namespace

ComPtr<IUnknown> CreateMainSearchAdvertisers() {
    return MakeObject<MainSearchAdvertisers>().As<IUnknown>();
}
