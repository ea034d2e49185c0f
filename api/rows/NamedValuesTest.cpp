#include "api/rows/NamedValues.h"

#include "api/rows/RowTypes.h"
#include "api/rows/testing/RowTesting.h"
#include "platform/windows/TestDrive.h"

namespace {

using namespace RowTesting;
using namespace VeskCore;

struct NamedValues : TestDrive, TownFixture {
    /// Some of the type.
    std::vector<Row> RowsOf(const std::wstring& type) const {
        constexpr std::uint32_t kEnough = 300;
        std::vector<Row> rows;
        if (type == RowType::kOrgFil) {
            for (const Row& organisation : m_organisations)
                std::ranges::copy(List(organisation, L"fil_"), std::back_inserter(rows));
            return rows;
        }
        for (std::uint32_t number = 1; number <= std::min(Count(type.c_str()), kEnough); ++number)
            rows.push_back(Record(type.c_str(), number));
        return rows;
    }

    /// Their branches ask for them.
    const std::vector<Row> m_organisations = RowsOf(std::wstring(RowType::kOrg));
};

VARTYPE TypeOf(ValueKind kind) {
    return kind == ValueKind::Text ? VT_BSTR : kind == ValueKind::Number ? VT_INT : VT_UNKNOWN;
}

TEST_F(NamedValues, AreAnsweredByRowsOfTheirTypeInTheirKind) {
    context.OpenView();
    for (const NamedValue& value : RowValues()) {
        if (value.owner == RowType::kMapPluginPrefix)
            continue;
        const std::wstring name = std::wstring(value.name) + (value.name.ends_with(L'_') ? L"1" : L"");
        std::set<VARTYPE> types;
        for (const Row& row : RowsOf(std::wstring(value.owner)))
            if (Variant answer; row->get_Value(Bstr(name).Get(), answer.Receive()) == S_OK)
                types.insert(answer.vt);
        types.erase(VT_EMPTY);
        EXPECT_THAT(types, testing::ElementsAre(TypeOf(value.kind)))
            << WideToAnsi(value.owner) << ' ' << WideToAnsi(name);
    }
    context.ReleaseFrame(false);
}

} // namespace
