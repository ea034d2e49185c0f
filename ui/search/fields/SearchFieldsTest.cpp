#include "api/util/values/CriteriaSet.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Utf8.h"
#include "map/ui/testing/MapCities.h"
#include "platform/ribbon/ControlClasses.h"
#include "stat/files/testing/StatisticsFolder.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/fields/OrgNameSearch.h"
#include "ui/search/fields/WhatWhereSearch.h"
#include "ui/search/items/UniSearchItems.h"

namespace {

using testing::ElementsAre;
using VeskCore::ICriteriaSet;

constexpr UINT kWhatId = 32830;
constexpr UINT kWhereId = 32831;
constexpr DWORD kDelay = UniSearchPopupControlBehavior::kDelay;

class SearchFields : public FrameFixture {
protected:
    RibbonSearchControl& Field(UINT id) const {
        return dynamic_cast<RibbonSearchControl&>(*context->GetMainSearchGroup()->FindControl(id));
    }

    void Type(RibbonSearchControl& field, std::wstring_view text) {
        field.Clear();
        field.SetFocused(true);
        drive.TypeText(text);
    }

    static std::string TextOf(const RibbonSearchControl& field) { return WideToUtf8(field.GetPopupCtrl().GetText()); }

    static std::vector<std::string> RowsOf(const RibbonSearchControl& field) {
        std::vector<std::string> rows;
        for (int index = 0; index < field.GetPopupCtrl().GetItemCount(); ++index)
            rows.push_back(WideToUtf8(field.GetPopupCtrl().GetItem(index)->GetText()));
        return rows;
    }

    /// "name=value name=value"
    static std::string CriteriaOf(RibbonSearchControl& field) {
        const auto criteria = VeskUtil::CreateCriteriaSet();
        const bool written = field.FillCriteriaSet(criteria.Get());

        std::wstring text;
        for (LONG index = 0; index < Ask(criteria, &ICriteriaSet::get_Count); ++index) {
            const Variant value = Ask(criteria, &ICriteriaSet::get_CriterionValue, index);
            text += index ? L" " : L"";
            text += Ask(criteria, &ICriteriaSet::get_CriterionName, index) + L"=";
            text += value.vt == VT_INT ? std::to_wstring(value.lVal) : std::wstring(BstrView(value.bstrVal));
        }
        EXPECT_EQ(written, !text.empty());
        return WideToUtf8(text);
    }
};

TEST_F(SearchFields, EachKindOfRowBecomesItsCriterion) {
    struct Case {
        UINT field;
        std::wstring typed;
        std::string criteria;
        std::string caption;
        std::string criterion;
    };
    const Case cases[] = {
        {kWhatId, L"апт", "vesk_rub:autocompl=апт vesk_rub:idx=38", "Рубрика: Аптеки", "рубрика \"Аптеки\""},
        {kWhatId, L"рога копыта", "vesk_org_idx=224", "Название: Рога &amp; &quot;Копыта&quot; &lt;Люкс&gt;, кофейня",
         "\"Рога &amp; &quot;Копыта&quot; &lt;Люкс&gt;, кофейня\""},
        {kWhatId, L"копыта рога", "vesk_name=копыта рога", "Название: копыта рога", "\"копыта рога\""},
        {kWhatId, L"автобус 3", "vesk_route:idx=2", "Маршрут: 3", "3"},
        {kWhatId, L"базарный мост", "vesk_road_name:idx=1", "Базарный мост", "Базарный мост"},
        {kWhatId, L"<b>&ъъ", "vesk_name=<b>&ъъ", "Название: <b>&ъъ", "\"&lt;b&gt;&amp;ъъ\""},
        {kWhatId, L"+7 (123) 753-91-92", "vesk_phone=71237539192", "Телефон: +7 (123) 753-91-92",
         "т. +7 (123) 753-91-92"},
        {kWhatId, L"телефон 753-91-92", "vesk_phone=7539192", "Телефон: 753-91-92", "т. 753-91-92"},
        {kWhatId, L"Тел.: 753-91-92", "vesk_phone=7539192", "Телефон: 753-91-92", "т. 753-91-92"},
        {kWhereId, L"кирпичная наб", "vesk_addr:street:idx=18", "Улица: Кирпичная набережная", "Кирпичная набережная"},
        {kWhereId, L"заречный", "vesk_district:idx=2", "Район: Заречный район", "Заречный район"},
        {kWhereId, L"липовый микрорайон", "vesk_microdistrict:idx=2", "Микрорайон: Липовый микрорайон",
         "Липовый микрорайон"},
        {kWhereId, L"голубой пруд", "vesk_terr:idx=3", "Голубой пруд", "Голубой пруд"},
        {kWhereId, L"ольховец", "vesk_city:idx=1", "Город: Ольховец", "Ольховец"},
        {kWhereId, L"базарный мост", "vesk_road_name:idx=1", "Базарный мост", "Базарный мост"},
        {kWhereId, L"верстовой", "vesk_sight:idx=3", "Достопримечательность: Верстовой столб", "Верстовой столб"},
        {kWhereId, L"аптеки", "", "", ""},
    };
    for (const Case& each : cases) {
        RibbonSearchControl& field = Field(each.field);
        Type(field, each.typed);
        EXPECT_TRUE(field.SearchEnabled());
        EXPECT_EQ(CriteriaOf(field), each.criteria);
        EXPECT_EQ(WideToUtf8(field.SearchCaption()), each.caption);
        EXPECT_EQ(WideToUtf8(field.SearchDescription()),
                  each.criterion.empty() ? "" : "<criterion>" + each.criterion + "</criterion>");
    }
}

TEST_F(SearchFields, TheTextIsOfferedUnlessARubricOrALoneHitLeads) {
    const auto rows = [&](std::wstring_view text) {
        Type(Field(kWhatId), text);
        drive.Advance(kDelay);
        return RowsOf(Field(kWhatId));
    };
    EXPECT_EQ(rows(L"такси").front(), "Такси");
    EXPECT_THAT(rows(L"верстовой"), ElementsAre("Верстовой столб"));
    EXPECT_THAT(rows(L"вековой"), ElementsAre("вековой", "Вековой дуб", "Вековой дуб"));
    EXPECT_THAT(rows(L"ъъ"), ElementsAre("ъъ"));
}

TEST_F(SearchFields, RowsThatReadAlikeSayWhatTheyAreNear) {
    Type(Field(kWhereId), L"вековой");
    drive.Advance(kDelay);
    const VeskPopupCtrl& popup = Field(kWhereId).GetPopupCtrl();
    ASSERT_EQ(popup.GetItemCount(), 2);
    EXPECT_EQ(popup.GetItem(0)->GetText(), popup.GetItem(1)->GetText());
    EXPECT_NE(dynamic_cast<const VeskPopupCtrlItem&>(*popup.GetItem(0)).GetTypeText(),
              dynamic_cast<const VeskPopupCtrlItem&>(*popup.GetItem(1)).GetTypeText());
}

TEST_F(SearchFields, WhoTypesIsActive) {
    Testing::ClearStatistics();
    Field(kWhereId).SetFocused(true);
    for (int letter = 0; letter < 18; ++letter) {
        drive.TypeText(L"а");
        drive.Advance(10'000);
    }
    context.reset();
    EXPECT_THAT(Testing::ReadStatistics(), testing::Contains(testing::HasSubstr("activity=3")));
}

TEST_F(SearchFields, EachKeyRestartsTheWaitAndAnEmptyTextEndsIt) {
    RibbonSearchControl& what = Field(kWhatId);
    what.SetFocused(true);
    for (const wchar_t* letter : {L"а", L"п", L"т"}) {
        drive.TypeText(letter);
        drive.Advance(kDelay - 1);
        EXPECT_THAT(RowsOf(what), ElementsAre());
    }
    drive.Advance(1);
    EXPECT_TRUE(what.GetPopupCtrl().IsPopupVisible());

    for (int letter = 0; letter < 3; ++letter)
        drive.TapKey(VK_BACK);
    EXPECT_FALSE(what.GetPopupCtrl().IsPopupVisible());
    drive.Advance(kDelay);
    EXPECT_THAT(RowsOf(what), ElementsAre());
}

TEST_F(SearchFields, LeavingAtOnceCompletesTheNewTextOrSaysThatItIsNotFound) {
    RibbonSearchControl& where = Field(kWhereId);
    for (const auto& [more, left, unfound] :
         {std::tuple{L"стовой", "Верстовой столб", L""}, {L"ъъ", "веръъ", L"веръъ"}}) {
        Type(where, L"вер");
        drive.Advance(kDelay);
        drive.TapKey(VK_DOWN);
        drive.TapKey(VK_UP);
        drive.TapKey(VK_END);
        drive.TypeText(more);
        drive.TapKey(VK_TAB);
        EXPECT_EQ(TextOf(where), left);
        EXPECT_EQ(where.GetUnfoundText(), unfound);
        EXPECT_FALSE(where.GetPopupCtrl().IsPopupVisible());
    }
}

TEST_F(SearchFields, AnotherCitysWindowDoesNotEndTheTyping) {
    RibbonSearchControl& where = Field(kWhereId);
    Type(where, L"гражданская ул");

    BaseViewThreadContext other(AnsiToWide(Testing::SampleTownPath().string()));
    other.OpenView();
    other.GetFrame()->ActivateFrame();
    drive.Settle();
    EXPECT_FALSE(where.GetPopupCtrl().IsEditFocused());
    Frame().ActivateFrame();
    drive.Settle();
    drive.TypeText(L"и");
    EXPECT_EQ(TextOf(where), "гражданская ули");
}

TEST_F(SearchFields, ARowTakenWhileAQueryWaitsIsTheOneSearched) {
    RibbonSearchControl& what = Field(kWhatId);
    Type(what, L"веков");
    drive.Advance(kDelay);
    drive.TypeText(L"о");
    for (const int key : {VK_DOWN, VK_DOWN, VK_DOWN, VK_RETURN})
        drive.TapKey(key);
    EXPECT_EQ(CriteriaOf(what), "vesk_sight:idx=2");
}

TEST_F(SearchFields, CopiesShowWhatIsDoneInAnyOfThem) {
    RibbonSearchControl& what = Field(kWhatId);
    Type(what, L"веков");
    drive.Advance(kDelay);
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_DOWN);

    auto& copy = dynamic_cast<RibbonSearchControl&>(Ribbon().GetControls().Add(what.Clone()));
    EXPECT_EQ(TextOf(copy), "Вековой дуб");
    EXPECT_EQ(RowsOf(copy), RowsOf(what));
    EXPECT_EQ(copy.GetPopupCtrl().GetSelectedIndex(), 1);

    Type(copy, L"апт");
    EXPECT_EQ(TextOf(what), "апт");
    drive.Advance(kDelay);
    drive.TapKey(VK_DOWN);
    EXPECT_EQ(TextOf(what), "Аптеки");
    EXPECT_FALSE(what.GetPopupCtrl().IsPopupVisible());
    drive.TapKey(VK_UP);
    EXPECT_EQ(TextOf(what), "апт");
    EXPECT_EQ(what.GetPopupCtrl().GetSelectedIndex(), -1);

    drive.TapKey(VK_RETURN);
    Ribbon().GetControls().Remove(copy);
    Idle();
    EXPECT_EQ(CriteriaOf(what), "vesk_rub:autocompl=апт vesk_rub:idx=38");
}

TEST_F(SearchFields, TheNameFieldSearchesItsTextAndKeepsItWhenLeft) {
    auto& group = Ribbon().TabByTag(L"Vesk.SearchTab")->AddGroup<VeskSearchGroup>(L"Test", L"Test", L"9");
    const auto field = std::dynamic_pointer_cast<OrgNameSearch>(MakeControlOfClass(L"OrgNameSearch"));
    ASSERT_TRUE(field);
    EXPECT_EQ(CriteriaOf(*field), "");
    field->Initialize(
        {.owner = &group,
         .width = 150,
         .client = CreateUniSearchClient(context->GetCity().GetUniSearchData(), {MakeResultKindKey("org")}, true)});
    group.GetControls().Add(field);

    Type(*field, L"зарлин");
    drive.Advance(kDelay);
    drive.TapKey(VK_TAB);
    EXPECT_EQ(CriteriaOf(*field), "vesk_name=зарлин");
    EXPECT_EQ(field->SearchCaption(), L"Название: зарлин");

    Type(*field, L"зарлин");
    drive.Advance(kDelay);
    drive.TapKey(VK_DOWN);
    EXPECT_EQ(CriteriaOf(*field), "vesk_name=Зарлинда, аптека vesk_org_idx=75");

    drive.TypeText(L"ъ");
    EXPECT_EQ(CriteriaOf(*field), "vesk_name=Зарлинда, аптекаъ");
}

TEST_F(SearchFields, TheCityMayCloseWithAListOpenAndAQueryWaiting) {
    Type(Field(kWhatId), L"ап");
    drive.Advance(kDelay);
    drive.TypeText(L"т");
    Open();
    drive.Advance(kDelay);
    EXPECT_EQ(TextOf(Field(kWhatId)), "");
}

TEST_F(SearchFields, ACityWithOnlyAMapOpensWithItsFieldsDisabled) {
    context.reset();
    context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::WriteCity("map.jqdat").string()));
    context->OpenView();
    Idle();
    EXPECT_FALSE(Field(kWhatId).IsEnabled());
    EXPECT_FALSE(IsWindowEnabled(Field(kWhereId).GetPopupCtrl().GetWindows().edit));
}

/// A field without options, as for the points of a route. Its one row notes what it is told.
class PlainField final : public UniSearchControlCallbackBase {
public:
    explicit PlainField(BaseViewThreadContext& context) : m_context(context) {
        control.Create(
            {.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 200, 22}, .parent = context.GetFrame()->Handle()});
        CreatePopupBehavior().AttachPopupCtrl(&control);
        GetBehavior()->SetSearchContext(this, GetWhereSearchTables(context.GetCity().GetUniSearchData()));
        SetFocus(control.Handle());
    }

    void OnEnter() override { events.push_back("search"); }
    BaseViewThreadContext& GetBaseViewContext() const override { return m_context; }

    void RegisterResultKinds() override {
        const auto note = [this](const char* event) { return [=, this](std::uint32_t) { events.push_back(event); }; };
        RegisterKind(m_context.GetCity().GetUniSearchData().GetContext()->GetTable(MakeResultKindKey("sight")),
                     [=](VeskCOMDatabase&, MapObjectInfoActions&, const SearchResult& hit) {
                         if (hit.GetRowId() == 1)
                             throw std::runtime_error("refused");
                         return std::make_shared<UniSearchItemBase>(hit, note("activate"), note("select"));
                     });
    }

    VeskPopupCtrl control;
    std::vector<std::string> events;

private:
    BaseViewThreadContext& m_context;
};

TEST_F(SearchFields, WithoutOptionsOneEnterActivatesAndTwoSearch) {
    PlainField field(*context);
    drive.TypeText(L"веков");
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(field.control.GetItemCount(), 1) << "the other is refused";
    drive.Advance(kDelay - 1);
    EXPECT_THAT(field.events, ElementsAre());
    drive.Advance(1);
    EXPECT_THAT(field.events, ElementsAre("select", "activate"));
    EXPECT_EQ(field.control.GetText(), L"Вековой дуб");

    drive.TypeText(L"!");
    EXPECT_EQ(field.control.GetText(), L"Вековой дуб!");

    field.control.SetText({});
    field.events.clear();
    drive.TypeText(L"верстовой");
    drive.TapKey(VK_RETURN);
    drive.TapKey(VK_RETURN);
    drive.Advance(kDelay);
    EXPECT_THAT(field.events, ElementsAre("select", "search"));
}

} // namespace
