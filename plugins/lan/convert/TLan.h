#pragma once

#include "plugins/lan/files/Records.h"
#include "plugins/shared/xml/TXMLObject.h"

#include <optional>

// A network as its XML element tells it (XML.md).

namespace LumoLan {

struct TLanPhone {
    std::wstring Number;
    std::wstring Owner;
    bool IsFax = false;
};

struct TLanAddress {
    /// The program's index of the building; -1 when it is not known.
    std::int32_t uid = -1;
    std::wstring City;
    std::wstring Street;
    std::wstring House;

    bool IsValid() const { return !Street.empty() && !House.empty(); }
};

struct TLanOffice {
    /// Nothing for one of the further offices that tells none.
    std::optional<TLanAddress> Address;
    std::vector<TLanPhone> Phones;
    std::wstring EMail;
    std::wstring Site;
};

class TLan {
public:
    enum LoadError {
        Done = 0,
        NoIdentifier = 1, ///< Or a main office without an address.
        NoMapName = 2,
        NoProviderName = 3,
        NoTradeMark = 4,
        BadOfficeAddress = 5,
    };

    enum LoadWarning : unsigned { IncompleteContact = 0x10, MissingHouses = 0x20 };

    /// Whether the element tells a usable network.
    bool Load(TXMLObject& network);

    std::wstring MapName;
    std::wstring ProviderName;
    DATE IssueDate = 0;
    /// The logo in Base64, with four bytes before the picture file.
    std::string TradeMark;
    /// The main office comes first.
    std::vector<TLanOffice> Filials;
    std::wstring Description;
    std::wstring Comments;
    std::wstring ContPers;
    TLanPhone ContPhone;
    /// The buildings that the network covers.
    std::vector<TLanAddress> Houses;
    /// The organisation of the program's directory that this network is.
    std::wstring Link;

    LoadError Error = Done;
    /// What is incomplete in a usable network: LoadWarning bits.
    unsigned Error2 = 0;

private:
    LoadError Read(TXMLObject& network);
    LoadError ReadIdentifier(const TXMLObject& network);
    LoadError ReadOffices(const TXMLObject& network);
    void ReadContact(const TXMLObject& network);
    void ReadHouses(const TXMLObject& network);
};

} // namespace LumoLan
