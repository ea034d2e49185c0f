#include "plugins/notes/search/NodesDirController.h"

#include "api/idl/Criteria.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <gmock/gmock.h>

#include <map>

using namespace LumoNotes;
using namespace VeskCore;
using testing::ElementsAre;

namespace {

/// Passes each row that is a multiple of 10 by its text, and of 3 by its category.
struct Core final : IDirectoryInterface {
    void SetCategoryTag(const std::wstring& tag) override { sought.push_back(tag); }
    int MatchCategory(int row) const override { return row % 3; }
    void SetText(const std::wstring& text) override { sought.push_back(text); }
    int MatchText(int row) const override { return row % 10; }
    void FillCardMenu(IMenu*, IStdDirectoryCellInfo*) override {}
    ComPtr<IRasterSet> GetCardImages() const override { return nullptr; }
    std::wstring GetNoteHtml(int, CellAdditionalContentType) const override { return {}; }
    std::wstring GetCategoryIconsHtml(int) const override { return {}; }
    bool SearchByCategory(const std::wstring&) override { return false; }
    void ShowOrgInBlocks(IDataRow*, IStdDirectoryCellInfo*) override {}
    void HideOrgFromBlocks(IDataRow*, IStdDirectoryCellInfo*) override {}

    std::vector<std::wstring> sought;
};

class Criteria final : public Object<IDirectoryCriteriaHelper> {
public:
    explicit Criteria(std::map<std::wstring, Variant> values) : m_values(std::move(values)) {}

    HRESULT get_Exists(BSTR name, VARIANT_BOOL* exists) override {
        return ApiResult(exists, [&] { return m_values.contains(name); });
    }
    HRESULT get_Criterion(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] { return m_values.at(name); });
    }
    HRESULT get_UsedAll(VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    const std::map<std::wstring, Variant> m_values;
};

struct Query final : Object<IStdDirectoryQueryCustomize> {
    HRESULT AddFilter(IUnknown* filter) override {
        return filters.push_back(QueryAs<IStdDirectoryQuickFilter>(filter)), S_OK;
    }

    /// The filters' answers for the row.
    std::vector<LONG> Ask(LONG row) const {
        std::vector<LONG> counts;
        for (const auto& filter : filters)
            counts.push_back(::Ask(filter, &IStdDirectoryQuickFilter::SkipCount, row));
        return counts;
    }

    std::vector<ComPtr<IStdDirectoryQuickFilter>> filters;
};

class CellInfo final : public Object<IStdDirectoryCellInfo> {
    HRESULT get_Record(IDataRow**) override { return E_NOTIMPL; }
    HRESULT Update() override { return E_NOTIMPL; }
};

const wchar_t* const kText = L"Velm.SampleSearch.Criterion.ByText";
const wchar_t* const kCategory = L"Velm.SampleSearch.Criterion.ByColor";

struct NodesDirController : testing::Test {
    ComPtr<Query> Customize(std::map<std::wstring, Variant> criteria) const {
        auto query = MakeObject<Query>();
        Tell(filtering, &IStdDirectoryCustomFilterController::CustomizeQuery, MakeObject<Criteria>(std::move(criteria)),
             query);
        return query;
    }

    std::shared_ptr<Core> core = std::make_shared<Core>();
    const ComPtr<IStdDirectoryCustomController> controller = MakeNodesDirController(core);
    const ComPtr<IStdDirectoryCustomFilterController> filtering = controller.As<IStdDirectoryCustomFilterController>();
};

} // namespace

TEST_F(NodesDirController, EachOfItsCriteriaAddsAFilterTheTextFirst) {
    EXPECT_TRUE(Customize({{L"vesk_rub:idx", 5}})->filters.empty());
    EXPECT_THAT(Customize({{kCategory, L"MYUNIQUETAG3"}})->Ask(14), ElementsAre(2));
    EXPECT_THAT(Customize({{kCategory, L"MYUNIQUETAG1"}, {kText, 12}})->Ask(14), ElementsAre(4, 2));
    EXPECT_THAT(core->sought, ElementsAre(L"MYUNIQUETAG3", L"12", L"MYUNIQUETAG1"));
}

TEST_F(NodesDirController, AllThatTheProgramKeepsFailsOnceTheCoreHasGone) {
    const auto query = Customize({{kCategory, L"MYUNIQUETAG1"}, {kText, L"a"}});
    const auto info = MakeObject<CellInfo>();
    ComPtr<IStdDirectoryCellCustomController> cell;
    EXPECT_EQ(controller->MakeCellController(info.Get(), cell.Receive()), S_OK);
    EXPECT_EQ(controller->MakeCellController(nullptr, cell.Receive()), E_INVALIDARG);

    core = nullptr;
    LONG count = 0;
    for (const auto& filter : query->filters)
        EXPECT_EQ(filter->SkipCount(1, &count), E_FAIL);
    EXPECT_EQ(controller->MakeCellController(info.Get(), cell.Receive()), E_FAIL);
    EXPECT_EQ(filtering->CustomizeQuery(MakeObject<Criteria>(std::map<std::wstring, Variant>()).Get(), query.Get()),
              E_FAIL);
}
