#pragma once

#include "plugins/lan/files/Bytes.h"
#include "plugins/lan/files/Records.h"

// The records in the form that FORMAT.md tells. Reading throws std::runtime_error for bytes that can't be right, before
// it takes memory for them.

namespace LumoLan {

namespace TWideString {
std::wstring Read(ByteReader& bytes);
void Write(std::string& bytes, std::wstring_view text);
} // namespace TWideString

namespace TAnsiString {
std::string Read(ByteReader& bytes);
void Write(std::string& bytes, std::string_view text);
} // namespace TAnsiString

namespace TFileHeader {
TFileHeaderRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TFileHeaderRec& header);
} // namespace TFileHeader

namespace TAddress {
TAddressRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TAddressRec& address);
} // namespace TAddress

namespace TPhone {
TPhoneRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TPhoneRec& phone);
} // namespace TPhone

namespace TBranch {
TBranchRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TBranchRec& branch);
} // namespace TBranch

namespace TCard {
/// The smallest number of bytes that a card takes.
constexpr std::size_t kSmallest = 44;

TCardRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TCardRec& card);
} // namespace TCard

namespace TNumber {
TNumberRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TNumberRec& number);
} // namespace TNumber

// The references of what these two read to its owners are set by the table.

namespace TStreet {
TStreetRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TStreetRec& street);
} // namespace TStreet

namespace TCity {
TCityRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TCityRec& city);
} // namespace TCity

namespace TAddrTable {
TAddrTableRec Read(ByteReader& bytes);
void Write(std::string& bytes, const TAddrTableRec& table);

/// The place of the address in the flat table. A new one gets these indexes; one that is there keeps its own. Names are
/// compared as EqualNoLatinCase does.
DWORD Add(TAddrTableRec& table, std::wstring_view city, std::wstring_view street, std::wstring_view number,
          DWORD addrId, DWORD feaId);
} // namespace TAddrTable

/// A list, each entry of which takes at least that many bytes.
template <class List>
List ReadList(ByteReader& bytes, std::size_t smallest, typename List::value_type (*read)(ByteReader&)) {
    const auto count = bytes.Take<DWORD>();
    if (count > bytes.Left() / smallest)
        throw std::runtime_error("the network file ends too early");
    List list;
    for (DWORD i = 0; i < count; ++i)
        list.push_back(read(bytes));
    return list;
}

template <class List>
void WriteList(std::string& bytes, const List& list, void (*write)(std::string&, const typename List::value_type&)) {
    AppendNumber(bytes, static_cast<DWORD>(list.size()));
    for (const auto& entry : list)
        write(bytes, entry);
}

} // namespace LumoLan
