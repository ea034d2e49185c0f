#include "plugins/lan/files/RecordBytes.h"

#include "platform/text/CodePages.h"

namespace LumoLan {

// In a braced list the calls run from left to right, which is the order of the fields in the file.

std::wstring TWideString::Read(ByteReader& bytes) {
    return Platform::FromUtf16Bytes(bytes.Take(std::size_t{2} * bytes.Take<DWORD>()));
}

void TWideString::Write(std::string& bytes, std::wstring_view text) {
    AppendNumber(bytes, static_cast<DWORD>(text.size()));
    bytes += Platform::ToUtf16Bytes(text);
}

std::string TAnsiString::Read(ByteReader& bytes) {
    return std::string(bytes.Take(bytes.Take<DWORD>()));
}

void TAnsiString::Write(std::string& bytes, std::string_view text) {
    AppendNumber(bytes, static_cast<DWORD>(text.size()));
    bytes += text;
}

TFileHeaderRec TFileHeader::Read(ByteReader& bytes) {
    return {.Code = bytes.Take<DWORD>(),
            .AddrOffset = bytes.Take<DWORD>(),
            .CityName = TWideString::Read(bytes),
            .BaseDate = bytes.Take<DATE>()};
}

void TFileHeader::Write(std::string& bytes, const TFileHeaderRec& header) {
    AppendNumber(bytes, header.Code);
    AppendNumber(bytes, header.AddrOffset);
    TWideString::Write(bytes, header.CityName);
    AppendNumber(bytes, header.BaseDate);
}

TAddressRec TAddress::Read(ByteReader& bytes) {
    return {.TableIndex = bytes.Take<DWORD>(), .Reserved = bytes.Take<DWORD>()};
}

void TAddress::Write(std::string& bytes, const TAddressRec& address) {
    AppendNumber(bytes, address.TableIndex);
    AppendNumber(bytes, address.Reserved);
}

TPhoneRec TPhone::Read(ByteReader& bytes) {
    return {.Number = TWideString::Read(bytes), .Desc = TWideString::Read(bytes), .IsFax = bytes.Take<BYTE>() != 0};
}

void TPhone::Write(std::string& bytes, const TPhoneRec& phone) {
    TWideString::Write(bytes, phone.Number);
    TWideString::Write(bytes, phone.Desc);
    AppendNumber(bytes, static_cast<BYTE>(phone.IsFax));
}

TBranchRec TBranch::Read(ByteReader& bytes) {
    constexpr std::size_t kSmallestPhone = 9;
    return {.Address = TAddress::Read(bytes),
            .Phones = ReadList<std::vector<TPhoneRec>>(bytes, kSmallestPhone, TPhone::Read),
            .EMail = TWideString::Read(bytes),
            .Website = TWideString::Read(bytes)};
}

void TBranch::Write(std::string& bytes, const TBranchRec& branch) {
    TAddress::Write(bytes, branch.Address);
    WriteList(bytes, branch.Phones, TPhone::Write);
    TWideString::Write(bytes, branch.EMail);
    TWideString::Write(bytes, branch.Website);
}

TCardRec TCard::Read(ByteReader& bytes) {
    constexpr std::size_t kSmallestBranch = 20;
    constexpr std::size_t kAddress = 8;
    return {.ContactPerson = TWideString::Read(bytes),
            .ContactData = TWideString::Read(bytes),
            .IssueDate = bytes.Take<DATE>(),
            .Title = TWideString::Read(bytes),
            .Icon = TAnsiString::Read(bytes),
            .Description = TWideString::Read(bytes),
            .Comments = TWideString::Read(bytes),
            .VeskOrgName = TWideString::Read(bytes),
            .Branches = ReadList<std::vector<TBranchRec>>(bytes, kSmallestBranch, TBranch::Read),
            .Connections = ReadList<std::vector<TAddressRec>>(bytes, kAddress, TAddress::Read)};
}

void TCard::Write(std::string& bytes, const TCardRec& card) {
    TWideString::Write(bytes, card.ContactPerson);
    TWideString::Write(bytes, card.ContactData);
    AppendNumber(bytes, card.IssueDate);
    TWideString::Write(bytes, card.Title);
    TAnsiString::Write(bytes, card.Icon);
    TWideString::Write(bytes, card.Description);
    TWideString::Write(bytes, card.Comments);
    TWideString::Write(bytes, card.VeskOrgName);
    WriteList(bytes, card.Branches, TBranch::Write);
    WriteList(bytes, card.Connections, TAddress::Write);
}

TNumberRec TNumber::Read(ByteReader& bytes) {
    return {.Name = TWideString::Read(bytes),
            .AddrId = bytes.Take<DWORD>(),
            .FeaId = bytes.Take<DWORD>(),
            .Idx = bytes.Take<DWORD>()};
}

void TNumber::Write(std::string& bytes, const TNumberRec& number) {
    TWideString::Write(bytes, number.Name);
    AppendNumber(bytes, number.AddrId);
    AppendNumber(bytes, number.FeaId);
    AppendNumber(bytes, number.Idx);
}

TStreetRec TStreet::Read(ByteReader& bytes) {
    constexpr std::size_t kSmallestNumber = 16;
    return {.Name = TWideString::Read(bytes),
            .Numbers = ReadList<std::list<TNumberRec>>(bytes, kSmallestNumber, TNumber::Read)};
}

void TStreet::Write(std::string& bytes, const TStreetRec& street) {
    TWideString::Write(bytes, street.Name);
    WriteList(bytes, street.Numbers, TNumber::Write);
}

TCityRec TCity::Read(ByteReader& bytes) {
    constexpr std::size_t kSmallestStreet = 8;
    return {.Name = TWideString::Read(bytes),
            .Streets = ReadList<std::list<TStreetRec>>(bytes, kSmallestStreet, TStreet::Read)};
}

void TCity::Write(std::string& bytes, const TCityRec& city) {
    TWideString::Write(bytes, city.Name);
    WriteList(bytes, city.Streets, TStreet::Write);
}

} // namespace LumoLan
