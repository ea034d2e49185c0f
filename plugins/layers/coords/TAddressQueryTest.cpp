#include "plugins/layers/coords/TAddressQuery.h"

#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <gmock/gmock.h>

#include <map>

using namespace VeskCore;
using testing::ElementsAre;

namespace LumoLayer {
namespace {

using Values = std::map<std::wstring, Variant, std::less<>>;

class Row final : public Object<IDataRow> {
public:
    Row(LONG index, Values values) : m_index(index), m_values(std::move(values)) {}
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Index(LONG* index) override {
        return ApiResult(index, [&] { return m_index; });
    }
    HRESULT get_Value(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] {
            const auto found = m_values.find(BstrView(name));
            return found == m_values.end() ? std::nullopt : std::optional(found->second);
        });
    }

private:
    const LONG m_index;
    const Values m_values;
};

using Rows = std::vector<ComPtr<IDataRow>>;

/// Finds the given rows, and notes how it was asked.
class City final : public Object<IDatabase, IQuery> {
public:
    HRESULT get_Table(BSTR, ITable**) override { return E_NOTIMPL; }
    HRESULT CreateQuery(BSTR kind, IQuery** query) override {
        question = BstrView(kind);
        return isClosed ? E_FAIL : ApiResult(query, [&] { return static_cast<IQuery*>(this); });
    }
    HRESULT AddCriterion(BSTR name, VARIANT value) override {
        return ApiCall([&] { question.append(L" ").append(BstrView(name)).append(L"=") += Variant(value).AsText(); });
    }
    HRESULT Execute() override { return m_next = 0, S_OK; }
    HRESULT Fetch(IDataRow** row) override {
        return ApiResult(row, [&] { return FalseIfNull(m_next < rows.size() ? rows[m_next++] : nullptr); });
    }

    Rows rows;
    std::wstring question;
    bool isClosed = false;

private:
    std::size_t m_next = 0;
};

ComPtr<IDataRow> MakeRow(LONG index, Values values) {
    return MakeObject<Row>(index, std::move(values));
}

auto Is(const wchar_t* name, LONG index) {
    return testing::AllOf(testing::Field(&TAddressQuery::Place::name, name),
                          testing::Field(&TAddressQuery::Place::index, index));
}

TEST(TAddressQuery, FindsWhatIsOnTheMap) {
    const auto city = MakeObject<City>();
    const TAddressQuery query(city);
    const auto near = MakeRow(3, {{L"name", L"Заречный"}});
    const auto streetIn = [](const ComPtr<IDataRow>& town) { return MakeRow(1, {{L"city", town.Get()}}); };
    city->rows = {streetIn(near), streetIn(near), MakeRow(2, {}), streetIn(MakeRow(4, {{L"name", L""}})),
                  streetIn(MakeRow(5, {{L"name", L"Ольховец"}}))};
    EXPECT_THAT(query.Cities(), ElementsAre(Is(L"Заречный", 3), Is(L"Ольховец", 5)));
    EXPECT_EQ(city->question, L"street belong=map");

    city->rows = {MakeRow(7, {{L"name", L"Мира"}}), MakeRow(8, {}), MakeRow(9, {{L"name", L"Мирная"}})};
    EXPECT_THAT(query.Streets(5, L"мир"), ElementsAre(Is(L"Мира", 7), Is(L"Мирная", 9)));
    EXPECT_EQ(city->question, L"street belong=map city_index=5 street_name_part=мир");

    city->rows = {MakeRow(20, {{L"number", L"1а"}})};
    EXPECT_THAT(query.Houses(7), ElementsAre(Is(L"1а", 20)));
    EXPECT_EQ(city->question, L"address belong=map street_index=7");

    city->isClosed = true;
    EXPECT_TRUE(query.Houses(7).empty());
    EXPECT_TRUE(TAddressQuery(nullptr).Cities().empty());
}

} // namespace
} // namespace LumoLayer
