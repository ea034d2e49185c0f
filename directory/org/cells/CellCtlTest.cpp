#include "api/idl/Database.h"
#include "api/idl/DirectoryHidden.h"
#include "api/util/rasters/RasterSets.h"
#include "app/view/actions/ViewMarks.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/drawing/OffscreenDC.h"
#include "directory/DirectorySearches.h"
#include "directory/org/testing/OrgFixture.h"
#include "platform/drawing/Drawing.h"
#include "stat/files/testing/StatisticsFolder.h"
#include "ui/help/CHelpSvc.h"
#include "ui/html/print/HTMLitePrinter.h"

#include <regex>

using namespace testing;
using namespace VeskCore;

namespace {

using CellCtlTest = OrgFixture;

constexpr const wchar_t* kBranchStart = L"class=\"org-branch\"";

auto Has(const wchar_t* part) {
    return HasSubstr(std::wstring(part));
}

/// Adds the content type and the organisation's row to every card, and puts a cell before and after every list.
class CardPlugin final
    : public Object<IStdDirectoryCustomController, IStdDirectoryCellCustomController,
                    IStdDirectoryCellCustomControllerPriv, VeskHidden::IStdDirectoryCustomCardGeneratorController> {
public:
    using Info = IStdDirectoryCellInfo;
    using Cell = IDirectoryViewCellController;

    HRESULT MakeCellController(Info*, IStdDirectoryCellCustomController** controller) override {
        return ApiResult(controller, [&] { return this; });
    }
    HRESULT MakeAdditionalContent(CellAdditionalContentType type, Info*, IDataRow* org, BSTR* html) override {
        return Write(L"[body ", type, org, html);
    }
    HRESULT MakeAdditionalContentPriv(CellAdditionalContentType type, Info*, IDataRow* org, BSTR* html) override {
        return Write(L"[title ", type, org, html);
    }
    HRESULT OnLink(Info*, BSTR link, VARIANT_BOOL* done) override {
        return ApiResult(done, [&] { return BstrView(link) == L"own"; });
    }
    HRESULT MakeLeadingCard(ICriteriaSet*, LONG count, LONG, Cell** cell) override {
        return ApiResult(cell, [&] { return CreateStaticCell(L"before " + std::to_wstring(count)); });
    }
    HRESULT MakeTrailingCard(ICriteriaSet*, LONG, LONG, Cell** cell) override {
        return ApiResult(cell, [&] { return CreateStaticCell(L"after"); });
    }

    HRESULT OnAttachToView(Info*) override { return ++attached, S_OK; }
    HRESULT OnDetachFromView(Info*) override { return --attached, S_OK; }
    HRESULT GetImages(CellAdditionalContentType, Info*, IRasterSet**) override { return E_NOTIMPL; }
    HRESULT OnSetCursor(Info*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnClick(Info*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT FillContextMenu(Info*, BSTR, IMenu*) override { return E_NOTIMPL; }
    HRESULT HitTest(Info*, BSTR, IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

    int attached = 0;
    std::vector<std::wstring> written;

private:
    HRESULT Write(const std::wstring& start, CellAdditionalContentType type, IDataRow* org, BSTR* html) {
        written.push_back(start + std::to_wstring(type) + L' ' + std::to_wstring(Ask(org, &IDataRow::get_Index)) +
                          L']');
        return ApiResult(html, [&] { return written.back(); });
    }
};

TEST_F(CellCtlTest, CellsStandInTheirOrderAndOnlyOrganisationsCount) {
    const auto plugin = MakeObject<CardPlugin>();
    Directory()->RegisterController(plugin.As<IUnknown>().Get());
    const auto contents = [&] {
        std::vector<std::wstring> texts;
        std::ranges::transform(Cells(), std::back_inserter(texts), ContentOf);
        return texts;
    };

    Find({{L"vesk_rub:idx", kPharmacies}, {L"vesk_name", L"аптека"}, {L"vesk_org_advertisers", true}});
    const auto advert = Has(L"vesk_show_advert_org");
    const auto card = Has(L"class=\"org-name\"");
    const auto feedback = Has(L"Не нашли организацию?");
    EXPECT_THAT(contents(), ElementsAre(L"before 4", Has(L"Похожие рубрики:"), Has(L"Фильтры"), advert, advert, advert,
                                        card, card, card, card, feedback, L"after"));
    EXPECT_EQ(ActivePage().GetCount(), 4);
    EXPECT_EQ(plugin->attached, 4);

    Find({{L"vesk_phone", L"0000000"}});
    EXPECT_THAT(contents(), ElementsAre(L"before 0", feedback, L"after", Has(L"ничего не найдено")));
    EXPECT_EQ(plugin->attached, 0);
}

TEST_F(CellCtlTest, PlugInsAddToEveryFormOfACard) {
    const auto plugin = MakeObject<CardPlugin>();
    Directory()->RegisterController(plugin.As<IUnknown>().Get());
    Find({{L"vesk_org_idx", 77}});
    const Card card = Cards().at(0);

    EXPECT_THAT(ContentOf(card), AllOf(Has(L"[title 1 77]"), Has(L"[body 1 77]")));
    EXPECT_THAT(Ask(card, &IDirectoryPrintableViewCellController::MakePrintContent), Has(L"[body 2 77]"));
    EXPECT_THAT(Ask(card, &IDirectoryClipboardViewCellController::MakeClipboardContentHTML), Has(L"[body 3 77]"));
    EXPECT_THAT(Ask(card, &IDirectoryClipboardViewCellController::MakeClipboardContentText), Has(L"[body 4 77]"));
    EXPECT_EQ(Follow(card, L"vesk_ic:84"), S_OK);
    EXPECT_THAT(plugin->written, Contains(L"[body 5 77]"));

    EXPECT_EQ(Follow(card, L"own"), S_OK);
    EXPECT_EQ(Follow(card, L"nobody's"), S_FALSE);
    card->Collapse();
    EXPECT_THAT(ContentOf(card), AllOf(Has(L"[title 1 77]"), Not(Has(L"[body"))));
}

TEST_F(CellCtlTest, OnPaperNoLineOfAnAddressEndsAfterANumber) {
    Find({{L"vesk_org_idx", kJeweller}});
    const std::wstring html = Ask(Cards().at(0), &IDirectoryPrintableViewCellController::MakePrintContent);
    EXPECT_THAT(html, Has(L"Восточная улица,&nbsp;<nobr>20 —</nobr> <nobr>1 этаж</nobr><"));
}

/// Whatever the height of the sheets, or of what is left of them.
TEST_F(CellCtlTest, NoSheetOfACardIsEmpty) {
    constexpr int kWidth = 312;
    constexpr int kMostHeight = 400;
    OffscreenDC sheet(nullptr, {0, 0, kWidth, kMostHeight});
    const auto hasInk = [&] {
        for (int y = 0; y < kMostHeight; y += 3)
            for (int x = 0; x < kWidth; x += 2)
                if (GetPixel(sheet, x, y) != RGB(255, 255, 255))
                    return true;
        return false;
    };

    Find({{L"vesk_org_idx", kJeweller}});
    const Card card = Cards().at(0);
    HTMLitePrinter printer;
    printer.SetImages(VeskUtil::ReadImageMap(Ask(card, &IDirectoryPrintableViewCellController::get_PrintImages)));
    ASSERT_TRUE(printer.LoadHtml(Ask(card, &IDirectoryPrintableViewCellController::MakePrintContent)));
    for (int height = 120; height <= kMostHeight; ++height) {
        ASSERT_TRUE(printer.BeginPages(sheet, kWidth));
        do {
            FillRect(sheet, &sheet.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
            printer.PrintPageRect({0, 0, kWidth, height});
            const bool isSkipped = printer.IsPageSkipped();
            printer.NextPage(sheet, true);
            EXPECT_NE(isSkipped, hasInk()) << height;
        } while (printer.HasMorePages());
        printer.ResetPages();
    }
}

TEST_F(CellCtlTest, ACardShowsTenBranchesAtMostUntilAllAreAskedFor) {
    Find({{L"vesk_org_idx", kJeweller}});
    EXPECT_EQ(Occurrences(ContentOf(Cards().at(0)), kBranchStart), 10u);

    // The one that was found, and the one that is always shown.
    Find({{L"vesk_org_idx", kJeweller}, {L"vesk_rub:idx", kPharmacies}});
    const Card card = Cards().at(0);
    EXPECT_EQ(Occurrences(ContentOf(card), kBranchStart), 2u);
    EXPECT_THAT(ContentOf(card), AllOf(Has(L"vesk_ic:123\""), Has(L"vesk_ic:140\""), Has(L"филиалы (30)")));

    Follow(card, L"vesk_allfils");
    EXPECT_EQ(Occurrences(ContentOf(card), kBranchStart), 30u);
    EXPECT_THAT(ContentOf(card), Not(Has(L"vesk_allfils")));
}

TEST_F(CellCtlTest, EveryPictureThatTheCardsNameExists) {
    const std::wregex source(LR"re((?:src="|tooltip_icon="|url\()([^")]+))re");
    std::set<std::wstring> checked;
    for (const LONG org : {29, 44, 77, 113, kJeweller}) {
        Find({{L"vesk_org_idx", org}});
        const Card card = Cards().at(0);
        Follow(card, L"vesk_wt:123");
        const auto images = VeskUtil::ReadImageMap(Ask(card, &IDirectoryHTMLViewCellController::get_Images));

        const std::wstring html = ContentOf(card) + Ask(card, &IDirectoryPrintableViewCellController::MakePrintContent);
        for (std::wsregex_iterator name(html.begin(), html.end(), source), end; name != end; ++name) {
            EXPECT_TRUE(images->Get((*name)[1])) << WideToAnsi(name->str(1));
            checked.insert((*name)[1]);
        }
    }
    EXPECT_THAT(checked, IsSupersetOf({L"vesk:banner", L"vesk::lunch", L"vesk:payment_tt:cash", L"vesk:jabber"}));
}

TEST_F(CellCtlTest, TheClipboardGetsReadableTextAndEscapedHtml) {
    Find({{L"vesk_org_idx", 224}});
    const Card card = Cards().at(0);
    card->Collapse();

    EXPECT_THAT(Ask(card, &IDirectoryClipboardViewCellController::MakeClipboardContentText),
                StartsWith(std::wstring(L"Рога & \"Копыта\" <Люкс>, кофейня\r\n"
                                        L">> Сферы деятельности:\r\n   Кофейни, Кафе\r\n\r\n"
                                        L"улица Космонавтов, 20 / проезд Агапова, 1 — ТЦ Журавли, 3 этаж\r\n"
                                        L"тел.  +7 (123) 309-51-71\r\n")));
    const std::wstring html = Ask(card, &IDirectoryClipboardViewCellController::MakeClipboardContentHTML);
    EXPECT_THAT(html, AllOf(Has(L"Рога &amp; &quot;Копыта&quot; &lt;Люкс&gt;"), Not(Has(L"<img")), Not(Has(L"vesk_"))));
    // Texts right in a <div> run together in a spreadsheet.
    EXPECT_THAT(WideToAnsi(html.substr(0, html.find(L"<table"))), Not(ContainsRegex("<div[^>]*>[^<]")));
}

TEST_F(CellCtlTest, ACopiedCardPartsItsBranchesAndGivesNoAdvice) {
    Find({{L"vesk_org_idx", kJeweller}});
    const std::wstring text = Ask(Cards().at(0), &IDirectoryClipboardViewCellController::MakeClipboardContentText);
    EXPECT_EQ(Occurrences(text, L"\r\n\r\n"), 11u) << "before each branch, and before the remark";
    EXPECT_TRUE(text.ends_with(L"\r\n\r\nЗдесь филиалов: 10 из 30.\r\n")) << WideToAnsi(text);
}

TEST_F(CellCtlTest, ACopyButtonLooksPressedForAMoment) {
    Find({{L"vesk_org_idx", 77}});
    const Card card = Cards().at(0);
    Follow(card, L"vesk_copyaddr:chat@zdravstandart.example");
    drive.Advance(299);
    EXPECT_THAT(ContentOf(card), Has(L"vesk:copyaddrpressed"));

    drive.Advance(50);
    EXPECT_THAT(ContentOf(card), Not(Has(L"vesk:copyaddrpressed")));
}

TEST_F(CellCtlTest, FoundRubricsUnfoldAndLeadToTheirFirms) {
    Find({{L"vesk_name", L"ремонт"}});
    const auto rubrics = Cells().at(0);
    EXPECT_EQ(Occurrences(ContentOf(rubrics), L"class=\"org-found\""), 3u);

    ClickLink(L"vesk_show_more_rubs");
    EXPECT_GT(Occurrences(ContentOf(rubrics), L"class=\"org-found\""), 3u);
    EXPECT_THAT(ContentOf(rubrics), Not(Has(L"еще...")));

    Follow(rubrics, L"vesk_foundrubs:38");
    EXPECT_EQ(Directories().GetSearchCaption(), L"Рубрика: Аптеки");
    EXPECT_THAT(Listed(), SizeIs(7));
}

TEST_F(CellCtlTest, AnArticleOpensByItsLinkOrWithAForcedCard) {
    const auto article = [&] { return GetWindowTextW(context->GetHelp()->GetWindow()); };
    Find({{L"vesk_org_idx", 77}});
    EXPECT_FALSE(context->GetHelp()->GetWindow());

    Follow(Cards().at(0), L"vesk_ar:77");
    EXPECT_THAT(article(), Has(L"ЗдравСтандарт"));
    DirectorySearches(*context).ShowOrgInDirectoryForced(233, {}, {});
    EXPECT_THAT(article(), Has(L"Селтена"));
}

TEST_F(CellCtlTest, ACellThatOutlivesItsViewOnlyFails) {
    Find({{L"vesk_rub:idx", kPharmacies}, {L"vesk_name", L"аптека"}});
    const CellControllers cells = Cells();
    const Card card = Cards().at(0);
    Follow(card, L"vesk_ic:84");
    Follow(card, L"vesk_copyaddr:x");
    context.reset();

    EXPECT_EQ(card->MakeContent(Bstr().Receive()), E_FAIL);
    for (const auto& cell : cells) {
        for (const wchar_t* link : {L"vesk_rb:38", L"vesk_show_advert_org", L"ApplyLink", L"vesk_toggle_expand"})
            Follow(cell, link);
    }
    EXPECT_EQ(Follow(card, L"vesk_oh:190"), E_FAIL);
}

TEST_F(CellCtlTest, SearchesAndCardsAreCounted) {
    context.reset();
    Testing::ClearStatistics();
    Open();
    const std::string rubric =
        "rub_id=" + std::to_string(context->GetCity().GetQueryCache().rub3_uid_query()->pk(kPharmacies));
    const auto firm = [&](std::uint32_t org) {
        return rubric + " firm_id=" + std::to_string(context->GetCity().GetQueryCache().org_uid_query()->pk(org));
    };
    const std::string first = firm(77);
    const std::string second = firm(221);

    Find({{L"vesk_rub:idx", kPharmacies}, {L"vesk_rub:start_theme", true}});
    for (const Card& card : {Cards().at(0), Cards().at(0), Cards().at(1)})
        ContentOf(card);
    Cards().at(0)->Expand();
    Cards().at(0)->Expand();
    {
        const ScopedViewMark blocked(*context, &ViewMarks::SetStatOpenCounterBlockMark);
        Cards().at(1)->Expand();
    }
    Find({{L"vesk_rub:idx", kPharmacies}, {L"vesk_org_idx", 221}});
    Find({{L"vesk_phone", L"0000000"}});
    Find({{L"vesk_route:idx", 1}});
    context.reset();

    EXPECT_THAT(Testing::ReadStatistics(), IsSupersetOf({
                                               EndsWith(first + " search_type=0 view_count=1 open_count=1"),
                                               EndsWith(second + " search_type=0 view_count=1 open_count=0"),
                                               EndsWith(second + " search_type=1 view_count=1 open_count=1"),
                                               EndsWith(rubric + " search_type=1 use_count=1"),
                                               EndsWith(rubric + " search_type=0 use_count=1"),
                                               EndsWith("search_type=1 " + rubric + " search_count=2"),
                                               EndsWith(std::string("search_type=0 rub_id=0 search_count=1")),
                                           }));
}

} // namespace
