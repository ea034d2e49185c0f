#include "plugins/lan/search/TSearcher.h"

#include "plugins/lan/files/RecordBytes.h"

#include <gtest/gtest.h>

using namespace LumoLan;
using namespace VeskCore;

namespace {

using Criteria = std::map<std::wstring, Variant>;

class CriteriaSet final : public Object<ICriteriaSet> {
public:
    explicit CriteriaSet(Criteria criteria) : m_criteria(std::move(criteria)) {}

    HRESULT get_Criterion(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] { return m_criteria.at(std::wstring(BstrView(name))); });
    }
    HRESULT put_Criterion(BSTR, VARIANT) override { return E_NOTIMPL; }
    HRESULT get_Empty(VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT get_Count(LONG* count) override {
        return ApiResult(count, [&] { return m_criteria.size(); });
    }
    HRESULT get_CriterionName(LONG index, BSTR* name) override {
        return ApiResult(name, [&] { return std::next(m_criteria.begin(), index)->first; });
    }
    HRESULT get_CriterionValue(LONG, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Exists(BSTR name, VARIANT_BOOL* exists) override {
        return ApiResult(exists, [&] { return m_criteria.contains(std::wstring(BstrView(name))); });
    }

private:
    Criteria m_criteria;
};

/// Lies at its own number, both ways.
class Building final : public Object<IDataRow, IFeature> {
public:
    explicit Building(LONG index) : m_index(index) {}

    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Index(LONG*) override { return E_NOTIMPL; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Layer(ILayer**) override { return E_NOTIMPL; }
    HRESULT get_CenterPoint(IMapPoint** centre) override {
        return ApiResult(centre, [&] { return Create<TJQMapPoint>(TMapPointRec{1.0 * m_index, 1.0 * m_index}); });
    }
    HRESULT get_BoundRect(IMapRect**) override { return E_NOTIMPL; }

private:
    LONG m_index;
};

class Base final : public Object<IDatabase, ITable> {
public:
    HRESULT get_Table(BSTR, ITable** table) override {
        return ApiResult(table, [&] { return static_cast<ITable*>(this); });
    }
    HRESULT CreateQuery(BSTR, IQuery**) override { return E_NOTIMPL; }
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_RecordCount(LONG*) override { return E_NOTIMPL; }
    HRESULT GetRecord(LONG index, IDataRow** row) override {
        return ApiResult(row, [&] {
            RequireArgument(index >= 0);
            return MakeObject<Building>(index);
        });
    }
};

/// Holds what lies east of 5.
class East final : public Object<ISpatialFilter> {
public:
    HRESULT Check(IMapPoint* point, VARIANT_BOOL* isWithin) override {
        return ApiResult(isWithin, [&] { return Ask(point, &IMapPoint::get_X) > 5; });
    }
};

class TSearcherTest : public testing::Test {
protected:
    TSearcherTest() {
        const auto address = [&](const wchar_t* street, const wchar_t* house, DWORD building) {
            return TAddressRec{TAddrTable::Add(m_lans.Addresses, L"Город", street, house, kUnresolved, building)};
        };
        m_lans.Cards.resize(3);
        m_lans.Cards[0] = {.Title = L"Ёлка-Нет",
                           .VeskOrgName = L"Фирма",
                           .Branches = {{.Address = address(L"Новая", L"1", 5),
                                         .Phones = {{L"+7 (123) 234/56 78"}},
                                         .EMail = L"info@a.example"},
                                        {.Address = address(L"Старая", L"2", 6)}}};
        m_lans.Cards[1] = {.Title = L"Сосна",
                           .Branches = {{.Address = {kUnresolved}, .Phones = {{L"2345678"}}, .Website = L"A.example"},
                                        {.Address = address(L"Новая", L"3", kUnresolved)}}};
        m_lans.Cards[2] = {.Title = L"Нет офисов", .Connections = {address(L"Новая", L"1", 5)}};
    }

    /// The numbers of the cards that were found.
    std::string Find(Criteria criteria) {
        const std::size_t count = m_searcher.Search(MakeObject<CriteriaSet>(std::move(criteria)).Get());
        EXPECT_EQ(count, m_searcher.Cards().size());
        std::string found;
        for (const TCardRec* card : m_searcher.Cards())
            found += std::to_string(std::ranges::find(m_lans.Cards, card, [](auto& c) { return &c; }) -
                                    m_lans.Cards.begin());
        return found;
    }

    TLansFileRec m_lans;
    TJQDataBase m_base{MakeObject<Base>()};
    TSearcher m_searcher{m_base, m_lans};
};

TEST_F(TSearcherTest, FindsWhatMeetsAllCriteria) {
    const Variant east(MakeObject<East>().Get());
    const std::pair<Criteria, const char*> cases[] = {
        {{{L"vesk_name", L"нет"}}, "02"},
        {{{L"vesk_name", L"Фирма"}}, "0"},
        {{{L"vesk_name", L"фирма"}}, ""},
        {{{L"vesk_addr:mapidx", 5}}, "0"},
        {{{L"vesk_addr:mapidx", 5}, {L"vesk_addr:street:name", L"elsewhere"}}, "0"},
        {{{L"vesk_addr:street:name", L"НОВАЯ"}}, "01"},
        {{{L"vesk_addr:street:name", L"Новая"}, {L"vesk_addr:building_name", L"2"}}, ""},
        {{{L"vesk_addr:city_name", L"город"}, {L"vesk_addr:building_name", L"3"}}, "1"},
        {{{L"vesk_eaddr", L"a.EXAMPLE"}}, "01"},
        {{{L"vesk_phone", L"234-56-78"}}, "01"},
        {{{L"vesk_phone", L"234-56-78"}, {L"vesk_name", L"сосна"}}, "1"},
        {{{L"vesk_spatial", east}}, "0"},
        {{{L"vesk_spatial", 1}}, ""},
        {{{L"other", L"x"}}, ""},
        {{{L"other", L"x"}, {L"vesk_name", L"сосна"}}, "1"},
        {{{L"vesk_rub:idx", 1}, {L"vesk_name", L"сосна"}}, ""},
        {{}, ""},
    };
    for (const auto& [criteria, found] : cases)
        EXPECT_EQ(Find(criteria), found) << (criteria.empty() ? L"" : criteria.begin()->first.c_str());
}

TEST_F(TSearcherTest, AValueOfAnotherTypeFindsNothing) {
    EXPECT_EQ(Find({{L"vesk_name", L"нет"}}), "02");
    EXPECT_THROW(Find({{L"vesk_addr:mapidx", L"first"}}), _com_error);
    EXPECT_TRUE(m_searcher.Cards().empty());
}

} // namespace
