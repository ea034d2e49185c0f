#pragma once

#include "platform/objects/VariantTime.h"

#include <deque>
#include <list>
#include <map>
#include <string>
#include <vector>

// The directory of a city's local networks, as it lies in memory. FORMAT.md tells what of it is stored.

namespace LumoLan {

class TCardCtr;
struct TCityRec;
struct TStreetRec;

/// For an index of the program's tables that is not known.
constexpr DWORD kUnresolved = 0xFFFFFFFF;

struct TFileHeaderRec {
    DWORD Code = 0;
    /// Where the address table begins in the file.
    DWORD AddrOffset = 0;
    std::wstring CityName;
    /// The issue of the city that the table's indexes belong to; 0 when they were never looked up.
    DATE BaseDate = 0;
};

/// A place in the flat address table; one outside it means no address.
struct TAddressRec {
    DWORD TableIndex = 0;
    DWORD Reserved = 0;
};

struct TPhoneRec {
    std::wstring Number;
    std::wstring Desc;
    bool IsFax = false;
};

/// An office.
struct TBranchRec {
    TAddressRec Address;
    std::vector<TPhoneRec> Phones;
    std::wstring EMail;
    std::wstring Website;
};

/// A network.
struct TCardRec {
    std::wstring ContactPerson;
    /// A phone number and its owner, on a line each.
    std::wstring ContactData;
    DATE IssueDate = 0;
    std::wstring Title;
    /// The logo's picture file, in Base64.
    std::string Icon;
    std::wstring Description;
    std::wstring Comments;
    /// The organisation of the program's directory that this network is; empty when there is none.
    std::wstring VeskOrgName;
    /// The main office comes first.
    std::vector<TBranchRec> Branches;
    /// The buildings that the network covers.
    std::vector<TAddressRec> Connections;

    // These two are not stored.
    /// What the card is called in links and searches.
    std::wstring Reserved;
    /// What shows the card at present.
    TCardCtr* Link = nullptr;
};

/// A house.
struct TNumberRec {
    std::wstring Name;
    /// The program's row of the address, and of the building on the map.
    DWORD AddrId = kUnresolved;
    DWORD FeaId = kUnresolved;
    /// Its place in the flat table.
    DWORD Idx = 0;
    TStreetRec* Owner = nullptr;
};

struct TStreetRec {
    std::wstring Name;
    std::list<TNumberRec> Numbers;
    TCityRec* Owner = nullptr;
};

struct TCityRec {
    std::wstring Name;
    std::list<TStreetRec> Streets;
};

/// Cities, streets and houses stay where they are in memory, whatever is added and wherever the table is moved.
struct TAddrTableRec {
    TAddrTableRec() = default;
    TAddrTableRec(TAddrTableRec&&) = default;
    TAddrTableRec& operator=(TAddrTableRec&&) = default;

    std::list<TCityRec> Cities;
    /// All houses, each at its Idx.
    std::vector<TNumberRec*> Addresses;

    /// All streets, by what TAddrTable::Add looks for: their city's name and their own.
    std::multimap<std::wstring, TStreetRec*> Streets;

    /// Null when the reference means no address.
    const TNumberRec* Find(const TAddressRec& address) const {
        return address.TableIndex < Addresses.size() ? Addresses[address.TableIndex] : nullptr;
    }
};

/// The networks of a city.
struct TLansFileRec {
    TFileHeaderRec Header;
    /// References to cards outlast the adding of others.
    std::deque<TCardRec> Cards;
    TAddrTableRec Addresses;
};

/// A single network.
struct TCardFileRec {
    TFileHeaderRec Header;
    TCardRec Card;
    TAddrTableRec Addresses;
};

} // namespace LumoLan
