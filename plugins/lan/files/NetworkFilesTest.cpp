#include "plugins/lan/files/NetworkFiles.h"

#include "platform/text/CodePages.h"
#include "plugins/lan/files/RecordBytes.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace LumoLan;

namespace {

/// Bytes as hexadecimal digits, and texts between apostrophes, each of which takes two bytes a letter.
std::string Bytes(std::string_view notation) {
    std::string bytes;
    for (std::size_t at = 0; at < notation.size();) {
        if (notation[at] == '\'') {
            const std::size_t end = notation.find('\'', at + 1);
            bytes += Platform::ToUtf16Bytes(Platform::FromUtf8(notation.substr(at + 1, end - at - 1)));
            at = end + 1;
        } else if (notation[at] == ' ') {
            ++at;
        } else {
            bytes += static_cast<char>(std::stoi(std::string(notation.substr(at, 2)), nullptr, 16));
            at += 2;
        }
    }
    return bytes;
}

constexpr char kCard[] = "02000000 'Ян'  01000000 '5'  0000000040DAE340" // 2011-04-25
                         "03000000 'Net'  04000000 51554A44  00000000  00000000  00000000"
                         "01000000  01000000 00000000  01000000 02000000 '22' 01000000 'f' 01  01000000 'm'  00000000"
                         "02000000  00000000 00000000  FFFFFFFF 00000000";

/// Two houses in the wrong order, and a city without streets.
constexpr char kTable[] = "02000000  04000000 'Town'  01000000  02000000 'Ю1'"
                          "02000000  02000000 '1а' 07000000 FFFFFFFF 01000000  01000000 '2' FFFFFFFF 09000000 00000000"
                          "01000000 'S'  00000000";

const std::string kCardFile =
    Bytes("4A514346 8D000000  04000000 'Town'  000000000000F03F") + Bytes(kCard) + Bytes(kTable);

const std::string kNetworkFile =
    Bytes("4A514C46 BD000000  04000000 'Town'  000000000000F03F  02000000") + Bytes(kCard) +
    Bytes("00000000 00000000 0000000000000000 00000000 00000000 00000000 00000000 00000000 00000000 00000000") +
    Bytes(kTable);

std::wstring Scratch(std::string_view name, std::string_view bytes) {
    return Platform::FromUtf8(Testing::WriteScratchFile(name, bytes).string());
}

void ExpectCard(const TCardRec& card) {
    EXPECT_EQ(card.ContactPerson + card.ContactData + card.Title, L"Ян5Net");
    EXPECT_EQ(card.IssueDate, 40658);
    EXPECT_EQ(card.Icon, "QUJD");
    ASSERT_EQ(card.Branches.size(), 1);
    EXPECT_EQ(card.Branches[0].Address.TableIndex, 1);
    ASSERT_EQ(card.Branches[0].Phones.size(), 1);
    EXPECT_EQ(card.Branches[0].Phones[0].Number + card.Branches[0].Phones[0].Desc, L"22f");
    EXPECT_TRUE(card.Branches[0].Phones[0].IsFax);
    EXPECT_EQ(card.Branches[0].EMail, L"m");
    ASSERT_EQ(card.Connections.size(), 2);
    EXPECT_EQ(card.Connections[1].TableIndex, kUnresolved);
}

void ExpectTable(const TAddrTableRec& table) {
    ASSERT_EQ(table.Addresses.size(), 2);
    const TNumberRec& first = *table.Addresses[0];
    EXPECT_EQ(first.Name + first.Owner->Name + first.Owner->Owner->Name, L"2Ю1Town");
    EXPECT_EQ(first.AddrId, kUnresolved);
    EXPECT_EQ(first.FeaId, 9);
    EXPECT_EQ(table.Addresses[1]->Name, L"1а");
    EXPECT_EQ(table.Addresses[1]->AddrId, 7);
    EXPECT_EQ(table.Cities.size(), 2);
}

TEST(NetworkFiles, AreReadAndWrittenBackByteForByte) {
    const std::wstring path = Scratch("a.jqlf", kNetworkFile);
    TLansFileRec record;
    TLansFile::Read(path, L"TOWN", record);
    ASSERT_EQ(record.Cards.size(), 2);
    ExpectCard(record.Cards[0]);
    TLansFile::ReadAddresses(path, record);
    ExpectTable(record.Addresses);
    EXPECT_EQ(TLansFile::ReadHeader(path).BaseDate, 1);
    record.Header.AddrOffset = 5;
    TLansFile::Write(path, record);
    EXPECT_EQ(Testing::ReadBytes(Testing::ScratchFolder() / "a.jqlf"), kNetworkFile);

    const std::wstring cardPath = Scratch("a.jqcf", kCardFile);
    TCardFileRec cardRecord;
    TCardFile::Read(cardPath, L"Town", cardRecord);
    ExpectCard(cardRecord.Card);
    TCardFile::ReadAddresses(cardPath, cardRecord);
    ExpectTable(cardRecord.Addresses);
    TCardFile::Write(cardPath, cardRecord);
    EXPECT_EQ(Testing::ReadBytes(Testing::ScratchFolder() / "a.jqcf"), kCardFile);
}

TEST(NetworkFiles, OfAnotherKindOrCityAreRefusedAndLeaveAnEmptyRecord) {
    const std::wstring path = Scratch("a.jqlf", kNetworkFile);
    TLansFileRec record;
    TLansFile::Read(path, L"town", record);
    EXPECT_THROW(TLansFile::Read(Scratch("a.jqcf", kCardFile), L"Town", record), std::exception);
    EXPECT_EQ(record.Cards.size(), 0);
    EXPECT_EQ(record.Header.Code, 0);
    EXPECT_THROW(TLansFile::Read(path, L"Towns", record), std::exception);
    EXPECT_THROW(TLansFile::Read(path + L"x", L"Town", record), std::exception);

    TLansFileRec russian{.Header = {.Code = TLansFile::kCode, .CityName = L"Ям B"}};
    TLansFile::Write(path, russian);
    TLansFile::Read(path, L"Ям b", record);
    EXPECT_THROW(TLansFile::Read(path, L"ям B", record), std::exception);
}

TEST(NetworkFiles, AddressesMustBeNumberedOnceEach) {
    for (const char* second : {"00000000", "02000000", "FFFFFFFF"}) {
        const std::string table = Bytes("01000000 00000000 01000000 00000000 02000000"
                                        "00000000 00000000 00000000 00000000  00000000 00000000 00000000") +
                                  Bytes(second);
        ByteReader bytes(table);
        EXPECT_THROW(TAddrTable::Read(bytes), std::runtime_error) << second;
    }
}

TEST(NetworkFiles, DamagedOnesGiveAnErrorOrARecord) {
    int refused = 0;
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        const std::wstring path = Scratch("damaged.jqlf", Testing::Damaged(kNetworkFile, seed));
        TLansFileRec record;
        try {
            TLansFile::Read(path, L"Town", record);
            TLansFile::ReadAddresses(path, record);
            for (const TNumberRec* number : record.Addresses.Addresses)
                EXPECT_FALSE(number->Owner->Owner->Streets.empty());
        } catch (const std::exception&) {
            ++refused;
            EXPECT_TRUE(record.Cards.empty() && record.Addresses.Cities.empty());
        }

        const std::wstring cardPath = Scratch("damaged.jqcf", Testing::Damaged(kCardFile, seed));
        TCardFileRec card;
        try {
            TCardFile::Read(cardPath, L"Town", card);
            TCardFile::ReadAddresses(cardPath, card);
        } catch (const std::exception&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 0);
}

TEST(AddrTable, AnAddressIsAddedOnce) {
    TAddrTableRec table;
    EXPECT_EQ(TAddrTable::Add(table, L"Town", L"Main St", L"1a", 1, 2), 0);
    const TNumberRec* first = table.Addresses[0];
    EXPECT_EQ(TAddrTable::Add(table, L"TOWN", L"main st", L"1A", 5, 6), 0);
    EXPECT_EQ(first->AddrId, 1);

    EXPECT_EQ(TAddrTable::Add(table, L"town", L"Ёлочная", L"1", kUnresolved, 3), 1);
    EXPECT_EQ(TAddrTable::Add(table, L"town", L"ёлочная", L"1", kUnresolved, 4), 2);
    EXPECT_EQ(TAddrTable::Add(table, L"Other", L"Main St", L"1a", kUnresolved, 5), 3);
    EXPECT_EQ(table.Cities.size(), 2);
    EXPECT_EQ(table.Cities.front().Streets.size(), 3);

    const TAddrTableRec moved = std::move(table);
    EXPECT_EQ(moved.Addresses[0], first);
    EXPECT_EQ(moved.Addresses[3]->Owner->Owner, &moved.Cities.back());
    EXPECT_EQ(moved.Addresses[1]->FeaId, 3);
}

} // namespace
