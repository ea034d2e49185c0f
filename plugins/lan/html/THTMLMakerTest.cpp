#include "plugins/lan/html/THTMLMaker.h"

#include "plugins/lan/files/RecordBytes.h"

#include <gtest/gtest.h>

using namespace LumoLan;

namespace {

/// The text without its line breaks and the blanks after them.
std::wstring OneLine(std::wstring_view text) {
    std::wstring line;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(L'\n'), text.size());
        line += text.substr(0, end);
        text.remove_prefix(std::min(text.find_first_not_of(L"\n ", end), text.size()));
    }
    return line;
}

/// A network with an office at home, one in another town and one nowhere.
class THTMLMakerTest : public testing::Test {
protected:
    THTMLMakerTest() {
        const auto address = [&](const wchar_t* city, const wchar_t* house, DWORD building) {
            return TAddressRec{TAddrTable::Add(m_table, city, L"Новая", house, kUnresolved, building)};
        };
        m_card.Reserved = L"lumolan_card_0";
        m_card.Title = L"<b>&\"";
        m_card.Description = L"a<\r\nb";
        m_card.IssueDate = 40658;
        m_card.Branches = {{.Address = address(L"ГОРОД", L"1", 5),
                            .Phones = {{L"+7 (123) 234 56 78", L"<i>", false}, {L"2-22", L"", true}},
                            .EMail = L"a@b",
                            .Website = L"http://example.org/<" + std::wstring(30, L'x')},
                           {.Address = address(L"Село", L"2", 6)},
                           {.Address = {kUnresolved}, .EMail = std::wstring(1, L'\0')}};
        m_other.Reserved = L"lumolan_card_1";
        m_other.Title = L"Другая";
    }

    TAddrTableRec m_table;
    TCardRec m_card;
    TCardRec m_other;
};

TEST_F(THTMLMakerTest, AnUnfoldedCardTellsAll) {
    EXPECT_EQ(THTMLMaker::MakeDirContent(L"Город", m_table, m_card), OneLine(LR"html(
<div style="margin-left:4px; margin-right:4px; ">
  <div id="lumolan_header" style="font-weight:bold; color:rgb(7, 97, 59); padding-top:4px; padding-bottom:4px; ">
    <img align="middle" style="margin-right:5px;" src="lumolan_card_0">&lt;b&gt;&amp;&quot;
    <hr color="rgb(223, 223, 223)" size="1px">
    <div style="font-weight:normal; color:rgb(0, 0, 0); ">a&lt;)html") + L"\r<br>b" +
                                                                         OneLine(LR"html(</div>
    <hr color="rgb(223, 223, 223)" size="1px">
  </div>
  <div style="color:rgb(0, 0, 0); font-weight:normal; ">
    <a id="lumolan_showmap" href="lumolan_showmap" style="color:rgb(7, 97, 59);">Зона покрытия сети</a>
  </div>
  <hr color="rgb(223, 223, 223)" size="1px">
  <div style="color:rgb(7, 97, 59); margin-left:6px; padding-top:3px; padding-bottom:3px;">
    <a id="lumolan_address" href="lumolan_address0" style="color:rgb(7, 97, 59);">
      <img align="middle" style="margin-right:3px;" src="r_lumolan_address">Новая, 1</a>
  </div>
  <div style="color:rgb(0, 0, 0); margin-left:15px; ">
    <nobr><img align="middle" style="margin-right:3px;" title="Телефон" src="r_lumolan_phone">
      <b>+7 (123) 234-56-78</nobr></b>&nbsp;&lt;i&gt;<br>
    <nobr><img align="middle" style="margin-right:3px;" title="Факс" src="r_lumolan_fax"><b>2-22</nobr></b>&nbsp;<br>
  </div>
  <div style="color:rgb(7, 97, 59); margin-left:15px; ">
    <a id="lumolan_website" href="lumolan_website0" style="color:rgb(0, 104, 209);">
      <img align="middle" style="margin-right:3px;" src="r_lumolan_site">http://example.org/&lt;xxxxxxxxxxxxxxxxxxxx</a>
  </div>
  <div style="color:rgb(7, 97, 59); margin-left:15px; ">
    <a id="lumolan_emailto" href="lumolan_emailto0" style="color:rgb(0, 104, 209);">
      <img align="middle" style="margin-right:3px;" src="r_lumolan_mail">a@b</a>
  </div>
  <hr color="rgb(223, 223, 223)" size="1px">
  <div style="color:rgb(7, 97, 59); margin-left:6px; padding-top:3px; padding-bottom:3px;">
    <a id="lumolan_address" href="lumolan_address1" style="color:rgb(7, 97, 59);">
      <img align="middle" style="margin-right:3px;" src="r_lumolan_address">Село, Новая, 2</a>
  </div>
  <hr color="rgb(223, 223, 223)" size="1px">
  <div style="color:rgb(7, 97, 59); padding-bottom:5px; ">
    <hr color="rgb(223, 223, 223)" size="1px">Данные от 25.04.2011</div>
</div>)html"));
}

TEST_F(THTMLMakerTest, AnAddressWithoutANumberIsItsStreet) {
    m_card.Branches = {{.Address = {TAddrTable::Add(m_table, L"Город", L"Тихая улица", L"", kUnresolved, 7)}}};
    const std::wstring card = THTMLMaker::MakeDirContent(L"Город", m_table, m_card);
    EXPECT_NE(card.find(L">Тихая улица</a>"), card.npos);
}

TEST_F(THTMLMakerTest, APrintedCardHasNoLinkToItsCoverage) {
    m_card.Title = L"Сеть";
    m_card.Description.clear();
    m_card.Comments = L"Да";
    m_card.Branches.clear();
    EXPECT_EQ(THTMLMaker::MakeDirPrintContent(L"Город", m_table, m_card), OneLine(LR"html(
<div style="margin-left:4px; margin-right:4px; ">
  <div style="font-weight:bold; color:rgb(7, 97, 59); padding-top:4px; padding-bottom:4px;" id="lumolan_header">
    <img align="left" style="margin-right:5px;" src="lumolan_card_0">Сеть
    <hr color="rgb(223, 223, 223)" size="1px">
  </div>
  <div style="font-weight:normal; color:rgb(0, 0, 0); ">Да</div>
  <div style="color:rgb(7, 97, 59); padding-bottom:5px; ">
    <hr color="rgb(223, 223, 223)" size="1px">Данные от 25.04.2011</div>
</div>)html"));
}

TEST_F(THTMLMakerTest, ACopiedCardIsPlainText) {
    EXPECT_EQ(THTMLMaker::MakeClipboardText(m_table, m_card),
              L"->> <b>&\" <<-\r\n\r\na<\r\nb\r\n\r\n"
              L"ГОРОД, Новая, 1\r\n\r\nтлф: \t+7 (123) 234 56 78 <i>\r\nфакс: \t2-22 \r\n\r\na@b\r\n" +
                  m_card.Branches[0].Website + L"\r\n\r\nСело, Новая, 2\r\n\r\n\r\n\r\n\r\n\r\n");
}

/// A house with an office of one network and cables of both, of which the directory shows the second.
TEST_F(THTMLMakerTest, ATabHasAPartForOfficesAndOneForCables) {
    m_card.Title = L"Сеть";
    m_card.Branches[0] = {.Address = m_card.Branches[0].Address, .EMail = L"a@b"};
    m_card.Branches[1].EMail = L"elsewhere";
    const THTMLMaker::CardList offices{&m_card}, cables{&m_card, &m_other};
    const THTMLMaker::Tab tab{m_table, cables, [&](const TCardRec& card) { return &card == &m_other; }};

    EXPECT_EQ(THTMLMaker::MakeOfficeInfo(tab, {.cards = offices, .openFirst = true, .ending = false}, 5),
              OneLine(LR"html(
<table width="100%" height="100%"><tr><td>
  <div style="width:100%; height:100%; overflow:auto; margin-left:3px; ">
    <div style="color:rgb(153,156,153); padding-bottom:3px; ">
      <a href="@lumolan_showrest">
        <img id="@lumolan_showrest_img" align="middle" src="r_lumolan_minus" style="margin-right:5px;"></a>
      Офисы компьютерных сетей (1)<br></div>
    <div id="@lumolan_showrest" style="display:block;">
      <table border="0" cellspacing="0" cellpadding="0"><tr height="16px">
        <td width="24px"><a href="@lumolan_card_0">
          <img id="@lumolan_card_0_img" align="center" src="r_lumolan_minus" style="margin-left:16px; "></a></td>
        <td><a href="@lumolan_card_0" style="text-decoration:none; color:rgb(37, 127, 89); ">
          <img align="middle" style="margin-left:3px; margin-right:3px; " src="lumolan_card_0">Сеть</a></td>
      </tr></table>
      <div id="@lumolan_card_0" style="display:block; "><div style="padding-top:0px; padding-left:45px; ">
        <a vesk_purpose="display-only" style="color:#0066CC;" href="lumolan_showmaplumolan_card_0">
          Зона покрытия сети</a>
        <div style="padding-top:5px; padding-bottom:5px; "><div style="color:rgb(7, 97, 59) ">
          <a id="lumolan_emailto" href="lumolan_emailtolumolan_card_0*0" style="color:rgb(0, 104, 209);">
            <img align="middle" style="margin-right:3px;" src="r_lumolan_mail">a@b</a></div></div>
      </div></div>
    </div>)html"));

    m_card.Branches.clear();
    EXPECT_EQ(THTMLMaker::MakeHouseInfo(tab, {.cards = cables, .starting = false}), OneLine(LR"html(
    <div style="color:rgb(153,156,153); padding-bottom:3px; ">
      <hr color="rgb(223, 223, 223)" size="1px">Найденные сети (1)<br></div>
    <table border="0" cellspacing="0" cellpadding="0"><tr height="16px">
      <td width="24px"><a href="lumolan_card_1">
        <img id="lumolan_card_1_img" align="center" src="r_lumolan_plus" style="margin-left:16px; "></a></td>
      <td><a href="lumolan_card_1" style="text-decoration:none; color:rgb(37, 127, 89); ">
        <img align="middle" style="margin-left:3px; margin-right:3px; " src="lumolan_card_1">Другая</a></td>
    </tr></table>
    <div id="lumolan_card_1" style="display:none; "><div style="padding-top:0px; padding-left:45px; ">
      <a vesk_purpose="display-only" style="color:#0066CC;" href="lumolan_showmaplumolan_card_1">Зона покрытия сети</a>
      <div style="padding-top:5px; padding-bottom:5px; "></div>
    </div></div>
    <div style="color:rgb(153,156,153); padding-bottom:3px; ">
      <hr color="rgb(223, 223, 223)" size="1px"><a href="lumolan_showrest">
        <img id="lumolan_showrest_img" align="middle" src="r_lumolan_plus" style="margin-right:5px;"></a>
      Остальные сети (1)<br></div>
    <div id="lumolan_showrest" style="display:none;">
      <table border="0" cellspacing="0" cellpadding="0"><tr height="16px">
        <td width="24px"><a href="lumolan_card_0">
          <img id="lumolan_card_0_img" align="center" src="r_lumolan_plus" style="margin-left:16px; "></a></td>
        <td><a href="lumolan_card_0" style="text-decoration:none; color:rgb(37, 127, 89); ">
          <img align="middle" style="margin-left:3px; margin-right:3px; " src="lumolan_card_0">Сеть</a></td>
      </tr></table>
      <div id="lumolan_card_0" style="display:none; "><div style="padding-top:0px; padding-left:45px; ">
        <a vesk_purpose="display-only" style="color:#0066CC;" href="lumolan_showmaplumolan_card_0">
          Зона покрытия сети</a>
        <div style="padding-top:5px; padding-bottom:5px; "></div>
      </div></div>
    </div>
  </div>
</td></tr>
<tr vesk_purpose="display-only" height="20px"><td><hr color="rgb(223, 223, 223)" size="1px">
  <div style="padding-right:71px; ">
    <a style="color:#0066CC; " href="lumolan_showall*lumolan_card_0*lumolan_card_1">
      Показать все сети здания в справочнике (2)</a></div></td></tr>
</table>)html"));
}

} // namespace
