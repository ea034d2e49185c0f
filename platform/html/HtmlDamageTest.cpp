#include "platform/drawing/testing/TestPicture.h"
#include "platform/html/HtmlPrintDocument.h"
#include "platform/html/testing/TestView.h"
#include "testing/Damage.h"

#include <gmock/gmock.h>

#include <random>

using namespace Testing;

namespace {

constexpr SIZE kSize{160, 120};

std::string Repeated(const std::string& text, int count) {
    std::string result;
    while (count-- > 0)
        result += text;
    return result;
}

std::string ManyFonts() {
    std::string html;
    for (int number = 1000; number < 1500; ++number)
        html += "<b style='font-size:9." + std::to_string(number).substr(1) + "px'>a</b>";
    return html;
}

/// Does to a page all that the program does; what comes of it does not matter.
void Exercise(const std::string& html, unsigned seed = 0) {
    TestView view;
    view.files = {{"p", BitmapFile({"rb", "br"})},
                  {"bad", Damaged(BitmapFile({"rb", "br"}), seed)},
                  {"loop", "@import 'loop'; @import 'loop2';"},
                  {"loop2", "@import 'loop';"}};
    view.Load(html);
    view.Root().ScrollInfo();
    view.Measure(kSize);
    const TestPicture picture(kSize.cx, kSize.cy);
    view.Render(picture, {0, 0, kSize.cx, kSize.cy});
    view.Click({20, 20}, {20, 20});
    view.Click({kSize.cx - 5, 30}, {0, 90});
    view.OnMouse({kHtmlMouseWheel, {20, 20}, -1});
    view.Find("a").ScrollIntoView();
    view.Find("a").Location(HtmlBox::Margin);
    view.Find("a").SetHtml(html.substr(html.size() / 2), static_cast<HtmlPlace>(seed % 6));
    view.Render(picture, {0, 0, kSize.cx, kSize.cy});

    HtmlPrintDocument paper("print");
    paper.Load(view.Root().OuterHtml());
    paper.Render(picture, {}, paper.Measure(kSize.cx / 2, kSize) - 1);
}

class PageMaker {
public:
    explicit PageMaker(unsigned seed) : m_random(seed) {}

    std::string Page() {
        std::string html = "<style>";
        for (int count = 0; count < 4; ++count)
            html += Pick("* html body td tr div a:hover b>i table [id] p+p li") + "{" + Declarations() + "}";
        html += "</style>";
        for (int count = 0; count < 30; ++count)
            html += Chance(4) ? Pick("word Щи&nbsp;щи \n &#0; < &amp") + " " : Tag();
        return html;
    }

private:
    bool Chance(unsigned oneIn) { return m_random() % oneIn == 0; }

    std::string Pick(const std::string& words) {
        std::vector<std::string> choices(1);
        for (const char c : words)
            c == ' ' ? void(choices.emplace_back()) : choices.back().push_back(c);
        return choices[m_random() % choices.size()];
    }

    std::string Value() {
        return Pick(
            "0 1 -5 7px 40px -30px 1e9 99999999999px -99999999999em 100% 100%% 9999% -50% 3em 0.01mm auto none "
            "inherit red #12 rgb(1,2) rgb() url(p) url(bad) url( ( ' / 1/2 , solid dotted expand cover contain "
            "no-repeat min-intrinsic max-intrinsic center bold uppercase upper-roman lower-greek decimal inside "
            "collapse pre nowrap justify middle super bottom var(--a) border-box fixed");
    }

    std::string Declaration() {
        if (Chance(4))
            return "display:" + Pick("block inline inline-block inline-table list-item table table-caption table-cell "
                                     "table-column table-column-group table-row table-row-group table-footer-group "
                                     "inline-text none odd");
        if (Chance(4))
            return Pick("float:left float:right clear:both position:absolute position:relative position:fixed "
                        "overflow:auto overflow:scroll overflow:hidden visibility:hidden");
        return Pick("width height min-width max-width min-height max-height margin padding border border-top "
                    "border-width border-radius border-top-left-radius border-spacing border-collapse background "
                    "background-image background-size background-position background-repeat font font-size "
                    "font-weight font-family line-height color left top right bottom z-index text-indent text-align "
                    "text-transform vertical-align white-space list-style box-sizing table-layout content") +
               ":" + Value() + (Chance(3) ? " " + Value() + " " + Value() : "");
    }

    std::string Declarations() { return Declaration() + ";" + Declaration() + ";" + Declaration(); }

    std::string Tag() {
        const std::string name =
            Pick("div div span p a b i table table tr td td th tbody caption col ul ol li img br hr "
                 "button input font nobr pre body html head title form option object svg select "
                 "template ruby rt x");
        if (Chance(4))
            return "</" + name + ">";
        return "<" + name + " " + Pick("id=a href=x src=p src=bad type=checkbox nowrap") + " " +
               Pick("colspan rowspan width height border cellspacing size align start span") + "=" + Value() +
               (Chance(2) ? " style=\"" + Declarations() + "\">" : ">");
    }

    std::mt19937 m_random;
};

TEST(HtmlDamage, RejectsWhatIsEmptyOrTooDeepAndSaysItIsComplete) {
    for (const std::string& html : {std::string(), Repeated("<div>", 100'000), Repeated("<b><table><td>", 10'000),
                                    Repeated("<span><div></span>", 10'000)}) {
        TestView view;
        view.Load("<p>earlier");
        view.codes.clear();
        EXPECT_FALSE(view.Load(html));
        EXPECT_FALSE(view.Root());
        EXPECT_THAT(view.codes, testing::ElementsAre(kHtmlDocumentComplete));
    }
    EXPECT_TRUE(HtmlView().Load(Repeated("<div><b>A branch</b> of many</div>", 100'000)));
    EXPECT_TRUE(HtmlView().Load(Repeated("<p><font>open", 1000) + "<table>" + Repeated("<tr><td><b>open", 1000)));
}

TEST(HtmlDamage, CostlyPagesEnd) {
    const std::string pages[] = {
        Repeated("<table><td>a b<td>", 40),
        Repeated("<div style='display:table'>a b c ", 30),
        Repeated("<div style='float:left'>a ", 200),
        Repeated("<div style='width:max-intrinsic;overflow:scroll;font-size:900%;padding:900%'>a ", 200),
        "<table>" + Repeated("<tr><td colspan=2147483647 rowspan=2147483647>a", 300),
        Repeated("<img src=p style='height:99999999999px;width:1px;display:block'>", 500),
        "<style>" + Repeated("div ", 100) + "b " + Repeated("div ", 20) + "{color:red}</style>" +
            Repeated("<div>", 200),
        "<style>@import 'loop';" + Repeated("@media all{", 5000) + "</style><link rel=stylesheet href=/dev/zero>",
        "<p style='--a:var(--a);color:var(--a);font-size:99999px'>" + std::string(20'000, 'w'),
        Repeated("<span>", 200) + Repeated("wwwwwwwwwwwwwwwwww ", 20'000),
        "<table style='table-layout:fixed;width:9px'>" + Repeated("<col span=99999 width=99999>", 500) + "<td>a",
        ManyFonts(),
    };
    for (const std::string& html : pages)
        Exercise(html);
}

TEST(HtmlDamage, SelectorsThatSearchAllAncestorsOfAllElementsEnd) {
    TestView view;
    view.Show("<style>" + Repeated(Repeated("[a]", 500) + " *{color:red}", 1000) + "</style>" + Repeated("<div>", 200) +
                  Repeated("<i>a</i>", 5000),
              kSize);
    EXPECT_FALSE(view.Render(TestPicture(kSize.cx, kSize.cy), {0, 0, kSize.cx, kSize.cy}));
}

TEST(HtmlDamage, SelectorsThatSearchLongAttributesEnd) {
    TestView view;
    view.Show("<style>[a*=" + std::string(2000, 'a') + "b]{color:red}</style>" +
                  Repeated("<i a=" + std::string(100'000, 'a') + ">a</i>", 70),
              kSize);
    EXPECT_FALSE(view.Render(TestPicture(kSize.cx, kSize.cy), {0, 0, kSize.cx, kSize.cy}));
}

TEST(HtmlDamage, LargePicturesAreLeftOutOnceThePageHasTooMany) {
    // One point on a ground of 2048 x 2048.
    constexpr char kGif[] = "GIF89a\0\x08\0\x08\x80\0\0\0\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;";
    TestView view;
    std::string body;
    for (int number = 0; number < 20; ++number) {
        const std::string name = "p" + std::to_string(number);
        view.files[name].assign(kGif, sizeof kGif - 1);
        body += "<img id=" + name + " src=" + name + ">";
    }

    view.Show(body, kSize);
    const auto isWhole = [&](const char* id) {
        const RECT box = view.Find(id).Location(HtmlBox::Border);
        return box.right - box.left == 2048;
    };
    EXPECT_TRUE(isWhole("p10"));
    EXPECT_FALSE(isWhole("p19"));
}

TEST(HtmlDamage, PicturesAreLeftOutOnceManyWereDamaged) {
    TestView view;
    std::string body;
    for (int number = 0; number < 20; ++number)
        body += "<img src=" + std::to_string(number) + ">";
    for (const int damaged : {10, 19}) {
        for (int number = 0; number < damaged; ++number)
            view.files[std::to_string(number)] = "damaged " + std::to_string(number);
        view.files["19"].assign("GIF89a\1\0\1\0\x80\0\0\0\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 35);
        view.Show(body + "<img id=last src=19>", kSize);
        const RECT box = view.Find("last").Location(HtmlBox::Border);
        EXPECT_EQ(box.right - box.left, damaged == 10 ? 1 : 0);
    }
}

TEST(HtmlDamage, RandomPages) {
    for (unsigned seed = 0; seed < DamageRounds(60); ++seed) {
        SCOPED_TRACE(seed);
        const std::string html = PageMaker(seed).Page();
        Exercise(seed % 3 ? html : Damaged(html, seed), seed);
    }
}

} // namespace
