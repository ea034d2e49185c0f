#include "plugins/lan/convert/TConv.h"

#include "platform/text/CodePages.h"
#include "plugins/lan/files/NetworkFiles.h"
#include "plugins/shared/xml/TXMLDocument.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;
using namespace LumoLan;

namespace {

constexpr char kIdentifier[] = "<Identifier><MapName>Town</MapName><ProviderName>Net</ProviderName>"
                               "<TradeMark>AAAAAFBORw==</TradeMark></Identifier>";

/// Offices with and without an address, two of them in one house; and a house that is covered, one that lacks its
/// number, and one with the index of its building.
constexpr char kFullNetwork[] = R"(
    <vesklan>
        <Identifier>
            <MapName>Город</MapName><ProviderName>Сеть</ProviderName><IssueDate>20110425</IssueDate>
            <TradeMark>AAAAAFBORw==</TradeMark>
        </Identifier>
        <Office>
            <Address><City>Город</City><Street>Main</Street><HouseNr>1a</HouseNr></Address>
            <Phones>
                <PhoneItem><Number>22</Number><Owner>office</Owner><IsFax>true</IsFax></PhoneItem>
                <PhoneItem><Owner>nobody</Owner></PhoneItem>
            </Phones>
            <EMail>a@b</EMail><Web>www</Web>
        </Office>
        <Filials>
            <Office><EMail>second</EMail></Office>
            <Office><Address><City>Город</City><Street>MAIN</Street><HouseNr>1A</HouseNr></Address></Office>
        </Filials>
        <Description>D</Description><Comments>C</Comments>
        <Contact><ContactPerson>P</ContactPerson><ContactPhone><Number>3</Number><Owner>O</Owner></ContactPhone></Contact>
        <CardLink><IsLinked>FALSE</IsLinked><CardName>Firm</CardName></CardLink>
        <Houses>
            <HouseItem><Address><City>Город</City><Street>Main</Street><HouseNr>1a</HouseNr></Address></HouseItem>
            <HouseItem><Address><City>Город</City><Street>Main</Street></Address></HouseItem>
            <HouseItem>
                <Address><uid>7</uid><City>Город</City><Street>Main</Street><HouseNr>2</HouseNr></Address>
                <Connect><IsConnected>FALSE</IsConnected></Connect>
            </HouseItem>
        </Houses>
    </vesklan>)";

std::wstring Scratch(const std::string& name, const std::string& text) {
    return Platform::FromUtf8(Testing::WriteScratchFile(name, text).string());
}

std::wstring ScratchFolder() {
    return Platform::FromUtf8(Testing::ScratchFolder().string());
}

std::string Network(const std::string& content) {
    return "<VeskLan>" + content + "</VeskLan>";
}

TLan Load(const std::string& xml) {
    TXMLDocument document;
    EXPECT_EQ(document.LoadDocument(Scratch("network.xml", xml)), TXMLDocument::Done);
    TLan lan;
    const bool isUsable = lan.Load(*document.Root());
    EXPECT_EQ(isUsable, lan.Error == TLan::Done);
    return lan;
}

void ExpectFullCard(const TCardRec& card, const TAddrTableRec& table) {
    EXPECT_EQ(card.Title + card.Description + card.Comments + card.ContactPerson + card.VeskOrgName, L"СетьDCPFirm");
    EXPECT_EQ(card.ContactData, L"3\r\nO");
    EXPECT_EQ(card.IssueDate, 40658);
    EXPECT_EQ(card.Icon, "UE5H");
    ASSERT_EQ(card.Branches.size(), 3);
    EXPECT_EQ(card.Branches[0].EMail + card.Branches[0].Website + card.Branches[1].EMail, L"a@bwwwsecond");
    ASSERT_EQ(card.Branches[0].Phones.size(), 1);
    EXPECT_EQ(card.Branches[0].Phones[0].Number + card.Branches[0].Phones[0].Desc, L"22office");
    EXPECT_TRUE(card.Branches[0].Phones[0].IsFax);

    const TNumberRec* office = table.Find(card.Branches[0].Address);
    ASSERT_TRUE(office);
    EXPECT_EQ(office->Name + office->Owner->Name + office->Owner->Owner->Name, L"1aMainГород");
    EXPECT_EQ(office->FeaId, kUnresolved);
    EXPECT_EQ(table.Find(card.Branches[1].Address), nullptr);
    EXPECT_EQ(table.Find(card.Branches[2].Address), office);
    ASSERT_EQ(card.Connections.size(), 2);
    EXPECT_EQ(table.Find(card.Connections[0]), office);
    EXPECT_EQ(table.Find(card.Connections[1])->FeaId, 7);
    EXPECT_EQ(table.Addresses.size(), 2);
}

TEST(TConv, MakesANetworkFileOfADirectory) {
    const std::string xml = "<veskLANS>stray<MapName>Ям</MapName><IssueDate>20111201</IssueDate>" + Network("") +
                            "text" + kFullNetwork + Network(kIdentifier) + "</veskLANS>";
    fs::create_directory(Testing::ScratchFolder() / "to");
    ASSERT_TRUE(TConv::Convert(Scratch("all.b.jql", xml), ScratchFolder() + L"\\to\\"));

    const std::wstring converted = ScratchFolder() + L"/to/all.b.jqlf";
    TLansFileRec file;
    TLansFile::Read(converted, L"Ям", file);
    TLansFile::ReadAddresses(converted, file);
    EXPECT_EQ(file.Header.BaseDate, 40878);
    ASSERT_EQ(file.Cards.size(), 2);
    ExpectFullCard(file.Cards[0], file.Addresses);
    EXPECT_EQ(file.Cards[1].Title, L"Net");
}

TEST(TConv, MakesACardFileBesideASingleNetwork) {
    ASSERT_TRUE(TConv::Convert(Scratch("one.xml", kFullNetwork), L"/nowhere"));
    const std::wstring converted = ScratchFolder() + L"/one.jqcf";
    TCardFileRec file;
    TCardFile::Read(converted, L"Город", file);
    TCardFile::ReadAddresses(converted, file);
    ExpectFullCard(file.Card, file.Addresses);
}

TEST(TConv, MakesNothingOfOtherDocuments) {
    for (const std::string& xml : {std::string("VeskLans"), std::string("<Lans/>"), Network(""),
                                   "<VeskLans>" + Network("") + "</VeskLans>", std::string("<VeskLans/>")}) {
        EXPECT_FALSE(TConv::Convert(Scratch("other.jql", xml), ScratchFolder())) << xml;
    }
    const std::string misdated = "<VeskLans><IssueDate>2011</IssueDate>" + Network(kIdentifier) + "</VeskLans>";
    EXPECT_THROW(TConv::Convert(Scratch("other.jql", misdated), ScratchFolder()), std::exception);
    EXPECT_FALSE(TConv::Convert(ScratchFolder() + L"/missing.jql", ScratchFolder()));
    EXPECT_FALSE(fs::exists(Testing::ScratchFolder() / "other.jqlf"));
}

TEST(TConv, DamagedDocumentsGiveAFileThatCanBeReadOrNone) {
    const std::string whole = "<VeskLans><MapName>Ям</MapName><IssueDate>20111201</IssueDate>" +
                              std::string(kFullNetwork) + Network(kIdentifier) + "</VeskLans>";
    const std::wstring converted = ScratchFolder() + L"/damaged.jqlf";
    int made = 0;
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        try {
            if (!TConv::Convert(Scratch("damaged.jql", Testing::Damaged(whole, seed)), ScratchFolder()))
                continue;
        } catch (const std::exception&) {
            continue;
        }
        ++made;
        TLansFileRec file;
        EXPECT_NO_THROW(TLansFile::Read(converted, TLansFile::ReadHeader(converted).CityName, file)) << seed;
        EXPECT_NO_THROW(TLansFile::ReadAddresses(converted, file)) << seed;
    }
    EXPECT_GT(made, 0);
}

TEST(TConv, ABadLogoCostsACardOnlyItsPicture) {
    for (const char* logo : {"AAAA", "AAAAA", "====", "?"}) {
        TCardRec card;
        TAddrTableRec table;
        TConv::SaveLan({.ProviderName = L"Net", .TradeMark = logo}, card, table);
        EXPECT_EQ(card.Icon, "") << logo;
        EXPECT_EQ(card.Title, L"Net");
    }
}

TEST(TLan, TellsWhatItLacks) {
    const std::string identifier = kIdentifier;
    const std::string badAddress = "<Address><City>Town</City><Street>Main</Street></Address>";
    const std::pair<std::string, TLan::LoadError> cases[] = {
        {"", TLan::NoIdentifier},
        {"<Identifier><ProviderName>Net</ProviderName></Identifier>", TLan::NoMapName},
        {"<Identifier><MapName>Town</MapName></Identifier>", TLan::NoProviderName},
        {"<Identifier><MapName>Town</MapName><ProviderName>Net</ProviderName></Identifier>", TLan::NoTradeMark},
        {identifier + "<Office><EMail>a</EMail></Office>", TLan::NoIdentifier},
        {identifier + "<Office>" + badAddress + "</Office>", TLan::BadOfficeAddress},
        {identifier + "<Filials><Office>" + badAddress + "</Office></Filials>", TLan::BadOfficeAddress},
        {identifier, TLan::Done},
    };
    for (const auto& [content, error] : cases)
        EXPECT_EQ(Load(Network(content)).Error, error) << content;

    EXPECT_EQ(Load(Network(identifier)).Error2, TLan::IncompleteContact | TLan::MissingHouses);
    EXPECT_EQ(Load(kFullNetwork).Error2, TLan::MissingHouses);
}

} // namespace
