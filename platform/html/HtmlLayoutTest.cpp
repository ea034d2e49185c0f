#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/html/HtmlCheck.h"
#include "platform/html/testing/TestView.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace Testing;

namespace {

/// Pages, and for each id the left, top, right and bottom that Chromium gives it after "<!doctype html>".
// clang-format off
constexpr std::pair<const char*, const char*> kPages[] = {
    {"<table id=t height=100><tr><td><div id=a style='height:100%;overflow-y:auto'><div "
     "style='height:400px'></div></div></table>",
     "t 0 0 6 100; a 3 3 3 97"},
    {"А<br><div id=a>Б</div>",
     "a 0 14 300 28"},
    {"<div id=a style='width:110px'>Санитарно-эпидемиологическая</div>",
     "a 0 0 110 28"},
    {"<div id=a style='width:70px'>Мы <b id=b>электро</b><span id=c>ника</span></div>",
     "a 0 0 70 28; b 0 14 47 28; c 47 14 73 28"},
    {"<nobr><img id=i src=p height=16 align=middle><b id=a>123</b></nobr> <span id=b>офис</span>",
     "i 0 3 16 19; a 16 0 36 14; b 39 0 69 14"},
    {"<div id=a style='width:100px'>Телефон: <span id=b style='white-space:nowrap'>+7 383 765 43 21</span>"
     "</div>",
     "a 0 0 100 28; b 0 14 94 28"},
    {"<table id=t width=200 cellspacing=0 cellpadding=10><tr><td id=a width=30>а<td id=b>б</table>",
     "t 0 0 200 34; a 0 0 50 34; b 50 0 200 34"},
    {"<div style='margin-bottom:10px'>А</div><div id=e style='margin:10px 0'></div><div id=a "
     "style='margin-top:10px'>Б</div>",
     "e 0 24 300 24; a 0 24 300 38"},
    {"<table id=t width=100% height=150 border=0><tr><td id=c><div id=a "
     "style='height:100%;width:100%;overflow-y:auto'><div id=i>x</div></div></td></tr><tr id=r height=1px>"
     "<td width=100%><hr color=#dfdfdf size=1px><a id=l href=x>Проехать</a></td></tr></table>",
     "t 0 0 300 150; c 2 2 298 117; a 3 3 297 116; i 3 3 297 17; r 2 119 298 148; l 3 133 55 147"},
    {"<table id=t width=200><tr><td height=80><div id=a style='height:100%;overflow:auto'><div "
     "style='height:200px'></div></div></table>",
     "t 0 0 200 86; a 3 3 197 83"},
    {"<table id=t height=100 width=200><tr><td><table id=u height=100% width=100%><tr><td><div id=a "
     "style='height:100%;overflow:auto'><div style='height:400px'></div></div></table></table>",
     "t 0 0 200 100; u 3 3 197 97; a 6 6 194 94"},
    {"А<br><table id=a><tr><td>Б</table>В<br><hr id=b>Г<br><br><div id=c>Д</div><br><div id=d>Е</div>",
     "a 0 14 14 34; b 0 54 300 56; c 0 90 300 104; d 0 118 300 132"},
    {"<div id=a style='width:60px;word-wrap:break-word'>ab Превысокомногорассмотрительствующий</div>",
     "a 0 0 60 84"},
    {"<div id=a style='width:90px'>один <nobr id=b>два три</nobr> <nobr id=c>четыре пять</nobr><nobr id=d>"
     "шесть</nobr></div>",
     "a 0 0 90 28; b 30 0 72 14; c 0 14 68 28; d 68 14 102 28"},
    {"<div id=a><img id=b src=q style='vertical-align:middle'><span id=c>x</span><img id=d src=p "
     "style='vertical-align:bottom'><img id=e src=p style='vertical-align:text-top'><img id=f src=p "
     "style='vertical-align:-4px'></div>",
     "a 0 0 300 40; b 0 0 60 40; c 60 12 66 26; d 66 24 82 40; e 82 12 98 28; f 98 11 114 27"},
    {"<div id=a style='float:left;width:100px;height:30px'></div><div id=b "
     "style='float:left;width:150px;height:20px'></div><div id=c "
     "style='float:right;width:100px;height:10px'></div><div id=d style='clear:both;margin-top:5px'>"
     "x</div>",
     "a 0 0 100 30; b 100 0 250 20; c 200 20 300 30; d 0 30 300 44"},
    {"А<div style='float:left;width:9px;height:40px'></div><div id=a style='clear:both'><p id=b>x</p></div>"
     "<div style='float:left;width:9px;height:30px'></div><div id=c style='clear:left'><p id=d "
     "style='margin-top:50px'>y</p></div>",
     "a 0 40 300 54; b 0 40 300 54; c 0 104 300 118; d 0 104 300 118"},
    {"<img src=q style='float:left'><div id=a style='overflow:hidden;margin-left:10px'>рядом</div><table "
     "id=b width=100%><td>под</table>",
     "a 60 0 300 14; b 0 40 300 60"},
    {"<div id=a><span id=b style='display:inline-block;width:80px;padding:3px;border:1px solid'>раз два "
     "три четыре</span> <span id=c>x</span> <span id=d "
     "style='display:inline-block;width:20px;height:20px'></span></div>",
     "a 0 0 300 36; b 0 0 88 36; c 91 18 97 32; d 101 9 121 29"},
    {"<ul id=a><li id=b>раз<li id=c>два<ul id=d><li id=e>три</ul></ul><ol id=f><li id=g><p>x</ol>",
     "a 0 12 300 54; b 40 12 300 26; c 40 26 300 54; d 40 40 300 54; e 80 40 300 54; f 0 66 300 80; g 40 "
     "66 300 80"},
    {"<div id=a style='margin-top:10px'><div id=b style='margin-top:20px;margin-bottom:15px'>x</div></div>"
     "<div id=c style='margin-top:-5px'>y</div>",
     "a 0 20 300 34; b 0 20 300 34; c 0 44 300 58"},
    {"<div id=a style='padding:1px'><p id=b>x</p></div><div id=c style='border-bottom:1px solid'><p id=d>"
     "y</p></div><div id=e style='height:10px'><p id=f>z</div><div id=g>w</div>",
     "a 0 0 300 40; b 1 13 299 27; c 0 52 300 79; d 0 52 300 66; e 0 91 300 101; f 0 91 300 105; g 0 101 "
     "300 115"},
    {"<div id=a style='line-height:20px'>a<br><span id=b style='font-size:20px'>b</span></div><div id=c "
     "style='line-height:1.35;font-size:13px'>1<br>2<br>3<br>4<br>5<br>6<br>7<br>8<br>9<br><span id=d>"
     "0</span></div>",
     "a 0 0 300 43; b 0 19 11 41; c 0 43 300 218; d 0 202 7 217"},
    {"<div id=a style='position:relative;margin:10px;padding:5px;border:2px solid;height:60px'><div id=b "
     "style='position:absolute;right:4px;top:3px'>abc</div><div id=c "
     "style='position:absolute;left:10px;right:10px;bottom:0;height:5px'></div>x<span id=d "
     "style='position:absolute'>y</span><div id=e style='position:absolute'>z</div></div>",
     "a 10 10 290 84; b 265 15 284 29; c 22 77 278 82; d 23 17 29 31; e 17 31 23 45"},
    {"<table id=t width=100%><tr><td id=a width=100%>Имя очень длинной фирмы с большим названием и ещё "
     "хвостом<td id=b nowrap>12 км<td id=c><img src=p></table>",
     "t 0 0 300 34; a 2 2 244 32; b 246 2 278 32; c 280 2 298 32"},
    {"<table id=t width=280 cellspacing=4 cellpadding=2><tr><td id=a width=25%>a<td id=b width=50>b<td "
     "id=c>c<td id=d>dd dd</table>",
     "t 0 0 280 26; a 4 4 69 22; b 73 4 127 22; c 131 4 163 22; d 167 4 276 22"},
    {"<table id=t><tr><td id=a rowspan=2><img src=q><td id=b>a<tr><td id=c>b<tr><td id=d>c<td id=e>"
     "d</table>",
     "t 0 0 77 67; a 2 2 64 47; b 66 2 75 24; c 66 26 75 47; d 2 49 64 65; e 66 49 75 65"},
    {"<table id=t height=90><tr><td valign=top><span id=a>a</span><td><span id=b>b</span><td "
     "valign=bottom><span id=c>c</span><td valign=baseline><span id=d>d</span><td valign=baseline "
     "style='font-size:24px'><span id=e>e</span></table>",
     "t 0 0 61 90; a 3 3 10 17; b 14 38 20 52; c 24 73 30 87; d 34 14 41 28; e 45 3 58 30"},
    {"<style>td{border:1px solid;padding:2px}</style><table id=t "
     "style='border-collapse:collapse;width:200px'><tr><td id=a>a<td id=b>b<tr><td>c<td>d<tr><td>c<td>"
     "d<tr><td>c<td>d<tr><td id=c>c<td id=d>d</table>",
     "t 0 0 200 96; a 1 1 100 20; b 100 1 200 20; c 1 77 100 96; d 100 77 200 96"},
    {"<table id=t cellspacing=0 cellpadding=0><tr><td style='width:3px'></td><td id=a>Пн<td "
     "style='width:3px'></td><td id=b>Вт<tr><td id=c height=1 colspan=14></td><tr><td><td id=d>9:00<td>"
     "<td id=e>10:00</table>",
     "t 0 0 59 29; a 3 0 26 14; b 29 0 59 14; c 0 14 59 15; d 3 15 26 29; e 29 15 59 29"},
    {"<table id=t height=120 cellspacing=0><tr id=a><td>a<tr id=b><td>b<br>c<tr id=c height=10><td>"
     "d</table>",
     "t 0 0 9 120; a 0 0 9 36; b 0 36 9 104; c 0 104 9 120"},
    {"<a id=a href=x><div id=b>блок</div></a><span id=c>a<div id=d>b</div>c</span><font><table id=e><td>"
     "x</table></font>",
     "a 0 0 300 14; b 0 0 300 14; c 0 14 300 56; d 0 28 300 42; e 0 56 12 76"},
    {"<div id=o style='margin-top:5px'><div id=a style='float:left;height:20px;width:20px'></div><p id=b>"
     "x</p></div>",
     "o 0 12 300 26; a 0 12 20 32; b 0 12 300 26"},
    {"<span id=a>Санитарно-эпидемиологическая станция</span><br><b id=b>Телефон: Город, ул. Ленина, г. "
     "Томск</b><br><br><br><span id=e style='font-size:8pt'>Санитарно-эпидемиологическая станция</span>",
     "a 0 0 230 14; b 0 14 219 28; e 0 57 204 69"},
    {"<div id=a style='width:100%;padding:0 8px;border:1px solid'>x</div><div id=b "
     "style='width:100%;margin-left:20px'>x</div>",
     "a 0 0 318 16; b 20 16 320 30"},
    {"А<hr id=a>Б<hr id=b>В<hr id=c>Г<hr id=d>Д<hr id=e><div id=f>Е</div>",
     "a 0 20 300 22; b 0 48 300 50; c 0 76 300 78; d 0 104 300 106; e 0 132 300 134; f 0 140 300 154"},
    {"<div id=a style='width:100px'><nobr id=b>раз два три </nobr><nobr id=c>четыре пять</nobr></div>",
     "a 0 0 100 14; b 0 0 68 14; c 68 0 136 14"},
    {"<table id=t cellpadding=5><colgroup><col span=2 width=40><col style='width:70px'></colgroup><tr><td "
     "id=a>а<td id=b>бббббббббб бб<td id=c>в</table>",
     "t 0 0 197 42; a 2 2 42 40; b 44 2 123 40; c 125 2 195 40"},
    {"<table id=t style='table-layout:fixed;width:100%' cellspacing=0 cellpadding=4><col width=20><col><col "
     "width=25%><tr><td id=a>аааааааа<td id=b style='overflow:hidden;white-space:nowrap'>б б бббббббббббббб "
     "ббббббббббббб бббббббббб<td id=c>в</table>",
     "t 0 0 300 22; a 0 0 20 22; b 20 0 225 22; c 225 0 300 22"},
    {"<table id=t style='table-layout:fixed;width:250px'><tr><td id=a width=80 colspan=2>а<td id=b "
     "width=60>б<tr><td id=c>в<td>г<td>д</table>",
     "t 0 0 250 38; a 2 2 140 18; b 142 2 248 18; c 2 20 70 36"},
    {"<div id=o><div id=e style='margin:4px 0 20px'></div><div id=a style='margin-top:10px'>Б</div></div>",
     "o 0 20 300 34; e 0 20 300 20; a 0 20 300 34"},
    {"<div id=o style='text-align:center'><table id=t><td width=100><span id=a>x</span></table></div>",
     "o 0 0 300 20; t 0 0 106 20; a 50 3 56 17"},
    {"<table id=t><td><input id=a type=checkbox><td id=b>Оплата картой</table>",
     "t 0 0 112 25; a 7 6 20 19; b 26 2 110 23"},
    {"<table id=t width=200 height=100><thead><tr><td id=a>a<tbody><tr><td id=b>b<tfoot><tr><td id=c>c</table>",
     "t 0 0 200 100; a 2 2 198 18; b 2 20 198 80; c 2 82 198 98"},
    {"<div id=a style='float:left;overflow-y:auto;height:30px'>раз два<br>три<br><span id=b>четыре "
     "пять</span></div><span id=c>x</span>",
     "a 0 0 78 30; b 0 28 68 42; c 78 0 84 14"},
};
// clang-format on

TEST(HtmlLayout, AgreesWithABrowser) {
    constexpr int kTolerance = 3;
    for (const auto& [body, boxes] : kPages) {
        TestView view;
        view.files = {{"p", BitmapFile(std::vector(16, std::string(16, 'r')))},
                      {"q", BitmapFile(std::vector(40, std::string(60, 'b')))}};
        view.Show(body, {300, 600});

        std::istringstream expected(boxes);
        RECT wanted{};
        for (std::string id; expected >> id >> wanted.left >> wanted.top >> wanted.right >> wanted.bottom;
             expected.ignore()) {
            const RECT box = view.Find(id).Location(HtmlBox::Border);
            for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
                EXPECT_NEAR(box.*side, wanted.*side, kTolerance) << id << " is " << view.BoxOf(id) << " in " << body;
        }
    }
}

TEST(HtmlLayout, TheFrameOfACalloutScrollsInside) {
    TestView view;
    view.Show("<table width=100% height=100%><tr><td><div id=a style='height:100%;overflow-y:auto'>"
              "<div id=b style='height:400px'></div></div></table>",
              {200, 100});
    EXPECT_TRUE(view.OnMouse({kHtmlMouseWheel, {10, 10}, -100}));
    EXPECT_EQ(view.BoxOf("b"), "3,-303,187,97");
    EXPECT_EQ(view.Root().ScrollInfo().content.cy, 100);
}

TEST(HtmlLayout, BreaksOnlyWordsThatNoLineHolds) {
    const std::string start = "<div style='word-wrap:break-word'>";
    TestView view;
    view.files = {{"p", BitmapFile(std::vector(16, std::string(16, 'r')))}};
    view.Show(start + "<img src=p>&nbsp;<b id=a>Превысоко</b><i id=b>много</i>!", {60, 100});
    EXPECT_EQ(view.BoxOf("a"), "0,5,60,33");
    EXPECT_EQ(view.BoxOf("b"), "0,19,54,47");

    std::string text;
    for (int word = 0; word < 100'000; ++word)
        text += "строка ";
    for (const std::string& page : {text, std::string(500'000, 'w')}) {
        view.Show(start + page, {300, 100});
        EXPECT_TRUE(view.Render(TestPicture(300, 100), {0, 0, 300, 100}));
    }
}

TEST(HtmlLayout, TextLooksAsInAControl) {
    const std::wstring text = L"ГАЛАНТЕРЕЯ AVATAR";
    const TestPicture byControl(400, 32);
    const LOGFONTW description{.lfHeight = -28};
    const HFONT font = CreateFontIndirectW(&description);
    const HGDIOBJ earlier = SelectObject(byControl, font);
    SIZE size{};
    GetTextExtentPoint32W(byControl, text.data(), text.size(), &size);
    SetTextAlign(byControl, TA_BASELINE);
    TextOutW(byControl, 0, 25, text.data(), text.size());
    DeleteObject(SelectObject(byControl, earlier));

    TestView view;
    view.Show("<span id=a style='font:28px Arial'>ГАЛАНТЕРЕЯ AVATAR</span>", {400, 100});
    const TestPicture byView(400, 32);
    view.Render(byView, {0, 0, 400, 32});
    EXPECT_EQ(Width(view.Find("a").Location(HtmlBox::Border)), size.cx);
    EXPECT_EQ(byView.Rows(), byControl.Rows());
}

TEST(HtmlLayout, NamesWhatItDropsAndKeepsTheRest) {
    const std::string page = "<style>p:nth-child(2n+1), p {height:9px} @media print {b {opacity:0.5}}"
                             "@media screen and (min-width:1px) {p {height:1px}}</style>"
                             "<p id=a style='height:2rem; margin:0; border:1px wavy'>";
    EXPECT_THAT(FindDroppedStyles(page),
                testing::UnorderedElementsAre("p:nth-child(2n+1)", "opacity:0.5", "@media screen and (min-width:1px)",
                                              "height:2rem", "border:1px wavy"));
    TestView view;
    view.Show(page, {50, 50});
    EXPECT_EQ(view.BoxOf("a"), "0,0,50,9");
}

} // namespace
