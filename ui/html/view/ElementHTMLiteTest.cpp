#include "ui/html/view/ElementHTMLite.h"

#include "core/Exceptions.h"
#include "core/drawing/OffscreenDC.h"
#include "core/text/Conversion.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Messages.h"
#include "platform/windows/TestDrive.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/view/HtmlAttribFinder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr RECT kPlace{-20, 10, 80, 110};

const std::wstring kRows =
    L"<style>body{margin:0} a,button,div{display:block;width:100%;height:20px;padding:0;border:0}</style>";
const std::wstring kTiles = L"<style>body{margin:0} i{display:inline-block;width:30px;height:20px;vertical-align:top}"
                            L"</style>";

class ElementHTMLiteTest : public testing::Test, public IElementHTMLiteEventHandler {
protected:
    void Show(const std::wstring& html) {
        element->SetEventHandler(this);
        ASSERT_TRUE(element->SetContent(html));
        ASSERT_TRUE(element->Paint(picture, kPlace.left, kPlace.top, Width(kPlace), Height(kPlace)));
    }

    bool Send(UINT message, int x, int y, WPARAM wParam = 0) {
        return element->HandleMouseMessage(kPlace, message, wParam, MAKELPARAM(kPlace.left + x, kPlace.top + y));
    }

    void Click(int x, int y) {
        Send(WM_LBUTTONDOWN, x, y);
        Send(WM_LBUTTONUP, x, y);
    }

    std::wstring StyleText() const {
        std::wstring style;
        element->GetAttribute(L"a", "style", style);
        return style;
    }

    void OnLink(const std::wstring& href) override {
        calls.push_back("link " + WideToAnsi(href));
        if (href == L"close")
            element.reset();
    }
    void OnButton(const std::wstring& id) override { calls.push_back("button " + WideToAnsi(id)); }
    void OnLeftClick(int x, int y) override { calls.push_back("click " + std::to_string(x) + "," + std::to_string(y)); }
    void OnScroll(UINT, int position, bool) override { calls.push_back("scroll " + std::to_string(position)); }
    void OnInvalidate(const RECT&) override { ++invalidations; }

    TestDrive drive;
    OffscreenDC picture{nullptr, kPlace};
    std::unique_ptr<ElementHTMLite> element = std::make_unique<ElementHTMLite>("screen");
    std::vector<std::string> calls;
    int invalidations = 0;
};

TEST_F(ElementHTMLiteTest, CallbacksComeFromTheMessageLoopInOrder) {
    Show(kRows + L"<a href='куда'></a><a></a><button id=ok></button><button></button><div></div>");
    for (int y = 10; y < 100; y += 20)
        Click(5, y);
    EXPECT_THAT(calls, IsEmpty());
    drive.Settle();
    EXPECT_THAT(calls, ElementsAre("link куда", "link ", "button ok", "click 5,90"));
    EXPECT_FALSE(element->FindElementById(L"ok").State() & kHtmlStateFocus);
}

TEST_F(ElementHTMLiteTest, ACallThatDestroysTheLastElementEndsItsLaterCalls) {
    Show(kRows + L"<a href=close></a><a href=later></a>");
    Click(5, 10);
    Click(5, 30);
    drive.Advance(2000);
    EXPECT_THAT(calls, ElementsAre("link close"));

    element = std::make_unique<ElementHTMLite>("screen");
    Show(kRows + L"<a href=again></a>");
    Click(5, 10);
    drive.Settle();
    EXPECT_EQ(calls.back(), "link again");
}

TEST_F(ElementHTMLiteTest, ADetachedOwnerIsNotCalled) {
    Show(kRows + L"<a href=x></a>");
    Click(5, 10);
    element->SetEventHandler(nullptr);
    drive.Settle();
    EXPECT_THAT(calls, IsEmpty());
}

TEST_F(ElementHTMLiteTest, CallsOfOtherElementsInTheBatchStillRun) {
    Show(kRows + L"<a href=close></a>");
    ElementHTMLite other("screen");
    other.SetEventHandler(this);
    other.SetContent(kRows + L"<a href=other></a>");
    other.Paint(picture, 0, 0, 100, 100);
    Click(5, 10);
    Click(5, 10);
    for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
        other.HandleMouseMessage({0, 0, 100, 100}, message, 0, MAKELPARAM(5, 10));
    drive.Settle();
    EXPECT_THAT(calls, ElementsAre("link close", "link other"));
}

TEST_F(ElementHTMLiteTest, AHeldButtonRepeatsAndTheWheelScrolls) {
    Show(L"<body style='margin:0'><div style='height:900px'>");
    Send(WM_LBUTTONDOWN, 95, 95);
    drive.Advance(GetDoubleClickTime());
    EXPECT_THAT(calls, ElementsAre("scroll 84"));
    drive.Advance(1 + GetDoubleClickTime() / 8);
    Send(WM_LBUTTONUP, 95, 95);
    drive.Advance(1000);
    EXPECT_TRUE(Send(WM_MOUSEWHEEL, 5, 5, MAKEWPARAM(0, -2 * WHEEL_DELTA - 1)));
    EXPECT_THAT(calls, ElementsAre("scroll 84", "scroll 168", "scroll 252", "scroll 348"));
}

TEST_F(ElementHTMLiteTest, ShowsTheHandOverALink) {
    Show(kRows + L"<a href=x></a>");
    Send(WM_MOUSEMOVE, 5, 10);
    EXPECT_TRUE(Send(WM_SETCURSOR, 0, 0));
    EXPECT_EQ(GetCursor(), LoadCursorW(nullptr, IDC_HAND));
    EXPECT_FALSE(Send(WM_RBUTTONUP, 5, 10));
}

TEST_F(ElementHTMLiteTest, PaintsAtItsPlaceAndRestoresTheOrigin) {
    Show(L"<body style='margin:0'><div style='width:5px;height:5px;background:red'>");
    EXPECT_EQ(GetPixel(picture, kPlace.left + 4, kPlace.top + 4), RGB(255, 0, 0));
    EXPECT_EQ(GetPixel(picture, kPlace.left + 5, kPlace.top + 4), RGB(255, 255, 255));
}

TEST_F(ElementHTMLiteTest, ARejectedDocumentLeavesItEmpty) {
    Show(L"<p id=a>");
    EXPECT_FALSE(element->SetContent(L""));
    EXPECT_EQ(element->GetContent(), L"");
    EXPECT_EQ(element->ContentSize(), (SIZE{0, 0}));
    EXPECT_FALSE(element->Paint(picture, 0, 0, 10, 10));
    EXPECT_FALSE(element->SetAttribute(L"a", "class", L"x"));
}

TEST_F(ElementHTMLiteTest, EditsTheStyleAttribute) {
    const std::tuple<const wchar_t*, const wchar_t*> cases[] = {
        {L" top : 1px ;; left:2px", L"top:5px; left:2px;"},
        {L" top : 5px ", L" top : 5px "},
        {L"top:a:b;TOP:1px", L"top:a:b;TOP:1px;top:5px;"},
        {L"", L"top:5px;"},
    };
    for (const auto& [before, after] : cases) {
        Show(L"<p id=a style='" + std::wstring(before) + L"'><p id=a>");
        EXPECT_TRUE(element->SetStyleAttribute(L"a", "top", L"5px"));
        EXPECT_EQ(StyleText(), after);
        std::wstring value = L"untouched";
        EXPECT_FALSE(element->GetStyleAttribute(L"a", "color", value));
        EXPECT_EQ(value, L"untouched");
        EXPECT_TRUE(element->GetStyleAttribute(L"a", "top", value));
        EXPECT_EQ(value, L"5px");
    }
}

TEST_F(ElementHTMLiteTest, AnEmptyTextClearsDeletesOrDoesNothing) {
    Show(L"<b id=a>1</b><b id=b>2</b><b id=c>3</b>");
    element->ModifyHTML(L"a", HtmlPlace::Content, L"");
    element->ModifyHTML(L"b", HtmlPlace::Instead, L"");
    element->ModifyHTML(L"c", HtmlPlace::Start, L"");
    EXPECT_EQ(element->GetContent(), LR"(<html><head></head><body><b id="a"></b><b id="c">3</b></body></html>)");
    EXPECT_EQ(ElementHTMLite::SelectFirstElement(element->GetRootElement(), L"b[id='%ls']", L"c"),
              element->FindElementById(L"c"));
}

TEST_F(ElementHTMLiteTest, MeasuresContentWithoutDisturbingTheView) {
    const std::wstring four = L"<i></i><i></i><i></i><i></i>";
    const std::tuple<std::wstring, int, int, SIZE> cases[] = {
        {four, 0, 0, {120, 20}},
        {four, 200, 0, {120, 20}},
        {four, 70, 0, {70, 40}},
        {four, 0, 95, {95, 40}},
        {L"<i></i>", 0, 95, {30, 20}},
        {L"<div style='height:100%;width:100%;overflow:auto'>" + four, 0, 0, {120, 20}},
        {L"<table width=100% cellspacing=0 cellpadding=0><td width=100%>" + four, 0, 0, {120, 20}},
        {L"<div style='margin:auto;width:70px'>" + four, 0, 0, {70, 40}},
    };
    for (const auto& [body, maximum, minimum, size] : cases) {
        Show(kTiles + body);
        invalidations = 0;
        const SIZE measured = element->ContentSize(maximum, minimum);
        EXPECT_EQ(std::pair(measured.cx, measured.cy), std::pair(size.cx, size.cy)) << WideToAnsi(body) << maximum;
        EXPECT_EQ(invalidations, 0);
    }
}

TEST_F(ElementHTMLiteTest, ContentLoadedAgainGivesTheSamePage) {
    const auto boxes = [this] {
        std::vector<RECT> result;
        element->GetRootElement().Visit([&](const HtmlElement& part) {
            result.push_back(part.Location(HtmlBox::Margin));
            return false;
        });
        return result;
    };
    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(L"");
    element->SetImages(folder->Images());
    Show(folder->ReadWideText(L"style_sample.html"));
    element->ModifyHTML(L"hours", HtmlPlace::End, L"<tr><td>праздники<td colspan=2>&lt;нет&gt;");
    EXPECT_EQ(Width(element->GetRootElement().SelectFirst(".logo").Location(HtmlBox::Content)), 30);

    const std::wstring content = element->GetContent();
    const std::vector<RECT> before = boxes();
    Show(content);
    EXPECT_EQ(element->GetContent(), content);
    EXPECT_EQ(boxes(), before);
}

TEST_F(ElementHTMLiteTest, AnElementStaysVisibleThroughThePreRendering) {
    element->SetContent(kRows + L"<div style='height:500px'></div><div id=a></div><div style='height:500px'></div>");
    element->EnsureVisible(L"a");
    element->Refresh(false, {200, 100});
    element->Paint(picture, 0, 0, 100, 100);
    EXPECT_EQ(element->FindElementAtPoint(5, 40), element->FindElementById(L"a"));
}

TEST_F(ElementHTMLiteTest, FinderTakesEachAttributeFromTheNearestElement) {
    using Finder = VeskUtil::HtmlAttribFinder;
    Show(kRows + L"<div id=outer tooltip_caption=Заголовок tooltip_icon=i><a href=x tooltip_icon=''><div id=inner>");
    const Finder finder(element.get(), {5, 5}, 0xFF & ~Finder::kTooltipDescription);
    EXPECT_EQ(finder.Get(Finder::kId), L"inner");
    EXPECT_EQ(finder.Get(Finder::kHref), L"x");
    EXPECT_EQ(finder.Get(Finder::kTooltipCaption), L"Заголовок");
    EXPECT_EQ(finder.Get(Finder::kTooltipIcon), L"");
    EXPECT_THROW(finder.Get(Finder::kTooltipDescription), Tesvil::exception);
    EXPECT_EQ(Finder(element.get(), {500, 5}, Finder::kId).Get(Finder::kId), L"");
    EXPECT_THROW(Finder(nullptr, {}, Finder::kId), Tesvil::exception);
}

TEST(ImageMap, KeepsTheFirstRasterOfAName) {
    const auto first = std::make_shared<MemoryRasterBuffer>("1");
    ImageMap images;
    images.Add(L"a", first);
    images.Add(L"a", std::make_shared<MemoryRasterBuffer>("2"));
    images.Remove(L"A");
    EXPECT_EQ(images.Get(L"a"), first);
    images.Remove(L"a");
    EXPECT_EQ(images.Get(L"a"), nullptr);
}

} // namespace
