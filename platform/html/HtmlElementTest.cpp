#include "platform/html/testing/TestView.h"
#include "platform/text/CodePages.h"

#include <gtest/gtest.h>

using Testing::TestView;

namespace {

std::string Inside(const HtmlElement& element) {
    const std::string html = element.OuterHtml();
    const std::size_t start = html.find('>') + 1;
    return html.substr(start, html.rfind('<') - start);
}

std::string BodyOf(const HtmlView& view) {
    return Inside(view.Root().SelectFirst("body"));
}

TEST(HtmlElement, WritesWhatParsesToTheSame) {
    const std::pair<std::string, std::string> cases[] = {
        {"<div id=a /><B>x</b>", R"(<div id="a"></div><b>x</b>)"},
        {"<a href=x/>y</a><br/>", R"(<a href="x/">y</a><br>)"},
        {"<p title='a\"&amp;>'>1 < 2 &lt; 3", R"(<p title="a&quot;&amp;&gt;">1 &lt; 2 &lt; 3</p>)"},
        {"<table><td>a<td>b</table>", "<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>"},
        {"a<!-- <b> --><script>1<2</script><style>p>b{}</style>", "a<style>p>b{}</style>"},
        {"<pre>\n\nx</pre><my-tag>y</my-tag>", "<pre>\n\nx</pre><my-tag>y</my-tag>"},
    };
    for (const auto& [given, written] : cases) {
        HtmlView view;
        ASSERT_TRUE(view.Load(given));
        EXPECT_EQ(BodyOf(view), written);
        const std::string whole = view.Root().OuterHtml();
        view.Load(whole);
        EXPECT_EQ(view.Root().OuterHtml(), whole);
    }
}

TEST(HtmlElement, LoadsBothEncodingsWithAndWithoutMark) {
    for (const std::wstring text : {L"Щи", L"<i>Щи</i>", L"№5 — щи"}) {
        const std::string utf8 = Platform::ToUtf8(text);
        const std::string utf16 = Platform::ToUtf16Bytes(text);
        for (const std::string& bytes : {utf8, "\xEF\xBB\xBF" + utf8, utf16, "\xFF\xFE" + utf16}) {
            HtmlView view;
            view.Load(bytes);
            EXPECT_EQ(BodyOf(view), utf8);
        }
    }
}

TEST(HtmlElement, SetsHtmlAtSixPlaces) {
    const std::pair<HtmlPlace, std::string> cases[] = {
        {HtmlPlace::Content, R"(a<b id="e">N</b>c)"}, {HtmlPlace::Start, R"(a<b id="e">Nb</b>c)"},
        {HtmlPlace::End, R"(a<b id="e">bN</b>c)"},    {HtmlPlace::Instead, "aNc"},
        {HtmlPlace::Before, R"(aN<b id="e">b</b>c)"}, {HtmlPlace::After, R"(a<b id="e">b</b>Nc)"},
    };
    for (const auto& [place, expected] : cases) {
        TestView view;
        view.Load("a<b id=e>b</b>c");
        EXPECT_TRUE(view.Find("e").SetHtml("N", place));
        EXPECT_EQ(BodyOf(view), expected);
    }
}

TEST(HtmlElement, InsertedRowsAndNewClassesTakeEffect) {
    TestView view;
    view.Show("<style>.tall td{height:30px}</style><table cellspacing=0 cellpadding=0 width=50>"
              "<tr id=first><td height=10></table>",
              {100, 100});
    view.Find("first").SetHtml("<tr id=second><td height=5>", HtmlPlace::After);
    EXPECT_EQ(view.BoxOf("second"), "0,10,50,15");
    view.Find("first").SetAttribute("class", "odd tall");
    EXPECT_EQ(view.BoxOf("second"), "0,30,50,35");
}

TEST(HtmlElement, SelectsTheFirstMatch) {
    TestView view;
    view.Load("<div id=a class='x yy'><p id=b k='one two'></p><p id=c class=y><i id=d></i></p></div><p id=e>");
    const std::pair<const char*, const char*> cases[] = {
        {"p", "b"},
        {".y", "c"},
        {"div.x.yy", "a"},
        {"body > p", "e"},
        {"p + p", "c"},
        {"div i", "d"},
        {"div > i", ""},
        {"[k='one two']", "b"},
        {"[k~=two]", "b"},
        {"p:last-child", "c"},
        {"p:nth-child(2)", "c"},
        {"#none, i", "d"},
        {"p:unknown", ""},
        {"p >", ""},
        {"", ""},
    };
    for (const auto& [selector, id] : cases)
        EXPECT_EQ(view.Root().SelectFirst(selector).Attribute("id").value_or(""), id) << selector;
}

TEST(HtmlElement, StylesFollowTheCascade) {
    TestView view;
    view.files["more.css"] = "@import 'more.css'; p {top:7px}";
    view.Load("<style>@import url(more.css); #a{left:1px} p{left:2px; right:3px!important; height:100%%}"
              "@media print{p{top:9px}} p:odd{top:8px} p{width:3pt}</style><p id=a width=9 style='right:4px'>");
    const HtmlElement element = view.Find("a");
    const std::pair<const char*, const char*> cases[] = {{"left", "1px"},     {"right", "3px"}, {"top", "7px"},
                                                         {"height", "100%%"}, {"width", "4px"}, {"color", "none"}};
    for (const auto& [name, value] : cases)
        EXPECT_EQ(element.Style(name).value_or("none"), value) << name;

    view.SetMediaType("print");
    element.SetStyle("right", "5px");
    EXPECT_EQ(element.Style("top"), "9px");
    EXPECT_EQ(element.Style("right"), "5px");
    EXPECT_EQ(element.Attribute("style"), "right:4px");
}

TEST(HtmlElement, HandlesOutliveTheirPage) {
    HtmlElement kept;
    {
        TestView view;
        view.Show("<div><p id=a>text</p></div>", {100, 100});
        kept = view.Find("a");
    }
    EXPECT_EQ(kept.TagName(), "p");
    EXPECT_FALSE(kept.Parent());
    EXPECT_FALSE(kept.Delete());
    EXPECT_EQ(kept.Location(HtmlBox::Margin), RECT{});
}

} // namespace
