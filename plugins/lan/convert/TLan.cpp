#include "plugins/lan/convert/TLan.h"

#include "platform/objects/ComError.h"
#include "platform/text/CodePages.h"
#include "plugins/lan/convert/Children.h"

#include <algorithm>

namespace LumoLan {
namespace {

std::int32_t ReadIndex(const TXMLObject& parent, std::wstring_view name) try {
    const auto field = parent.FindChild(name);
    return field && !field->IsEmpty() ? field->AsInteger() : -1;
} catch (const _com_error&) {
    return -1;
}

bool ReadBoolean(const TXMLObject& parent, std::wstring_view name) {
    return EqualNoLatinCase(parent.GetFieldValueEx(name), L"TRUE");
}

TLanPhone ReadPhone(const TXMLObject& phone) {
    return {.Number = phone.GetFieldValueEx(L"Number"),
            .Owner = phone.GetFieldValueEx(L"Owner"),
            .IsFax = ReadBoolean(phone, L"IsFax")};
}

std::optional<TLanAddress> ReadAddress(const TXMLObject& parent) {
    const auto address = parent.FindChild(L"Address");
    if (!address)
        return std::nullopt;
    return TLanAddress{.uid = ReadIndex(*address, L"uid"),
                       .City = address->GetFieldValueEx(L"City"),
                       .Street = address->GetFieldValueEx(L"Street"),
                       .House = address->GetFieldValueEx(L"HouseNr")};
}

TLanOffice ReadOffice(const TXMLObject& office) {
    TLanOffice read{.Address = ReadAddress(office),
                    .EMail = office.GetFieldValueEx(L"EMail"),
                    .Site = office.GetFieldValueEx(L"Web")};
    ForEachChild(office.FindChild(L"Phones").get(), L"PhoneItem", [&](const TXMLObject& item) {
        if (TLanPhone phone = ReadPhone(item); !phone.Number.empty())
            read.Phones.push_back(std::move(phone));
    });
    return read;
}

} // namespace

bool TLan::Load(TXMLObject& network) {
    *this = {};
    Error = Read(network);
    return Error == Done;
}

TLan::LoadError TLan::Read(TXMLObject& network) {
    if (const LoadError error = ReadIdentifier(network))
        return error;
    if (const LoadError error = ReadOffices(network))
        return error;
    Description = network.GetFieldValueEx(L"Description");
    Comments = network.GetFieldValueEx(L"Comments");
    ReadContact(network);
    if (const auto link = network.FindChild(L"CardLink"))
        Link = link->GetFieldValueEx(L"CardName");
    ReadHouses(network);
    return Done;
}

TLan::LoadError TLan::ReadIdentifier(const TXMLObject& network) {
    const auto identifier = network.FindChild(L"Identifier");
    if (!identifier)
        return NoIdentifier;
    MapName = identifier->GetFieldValueEx(L"MapName");
    if (MapName.empty())
        return NoMapName;
    ProviderName = identifier->GetFieldValueEx(L"ProviderName");
    if (ProviderName.empty())
        return NoProviderName;
    if (const auto date = identifier->FindChild(L"IssueDate"))
        IssueDate = date->AsDateTime();
    TradeMark = Platform::ToUtf8(identifier->GetFieldValueEx(L"TradeMark"));
    return TradeMark.empty() ? NoTradeMark : Done;
}

TLan::LoadError TLan::ReadOffices(const TXMLObject& network) {
    if (const auto main = network.FindChild(L"Office")) {
        Filials.push_back(ReadOffice(*main));
        if (!Filials.front().Address)
            return NoIdentifier;
    }
    ForEachChild(network.FindChild(L"Filials").get(), L"Office",
                 [&](const TXMLObject& office) { Filials.push_back(ReadOffice(office)); });
    const auto isBad = [](const TLanOffice& office) { return office.Address && !office.Address->IsValid(); };
    return std::ranges::any_of(Filials, isBad) ? BadOfficeAddress : Done;
}

void TLan::ReadContact(const TXMLObject& network) {
    if (const auto contact = network.FindChild(L"Contact")) {
        ContPers = contact->GetFieldValueEx(L"ContactPerson");
        if (const auto phone = contact->FindChild(L"ContactPhone"))
            ContPhone = ReadPhone(*phone);
    }
    if (ContPers.empty() || ContPhone.Number.empty())
        Error2 |= IncompleteContact;
}

void TLan::ReadHouses(const TXMLObject& network) {
    ForEachChild(network.FindChild(L"Houses").get(), L"HouseItem", [&](const TXMLObject& house) {
        if (std::optional<TLanAddress> address = ReadAddress(house); address && address->IsValid())
            Houses.push_back(*std::move(address));
        else
            Error2 |= MissingHouses;
    });
    if (Houses.empty())
        Error2 |= MissingHouses;
}

} // namespace LumoLan
