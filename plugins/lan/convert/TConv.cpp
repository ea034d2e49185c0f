#include "plugins/lan/convert/TConv.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "plugins/lan/convert/Children.h"
#include "plugins/lan/files/NetworkFiles.h"
#include "plugins/lan/files/RecordBytes.h"
#include "plugins/shared/text/Base64.h"
#include "plugins/shared/xml/TXMLDocument.h"

#include <filesystem>

namespace LumoLan {
namespace {

/// Throws std::runtime_error for a text that is no date. Without a text there is no date: 0.
DATE ReadIssueDate(const TXMLObject& root) {
    const auto field = root.FindChild(L"IssueDate");
    const DATE date = field ? field->AsDateTime() : 0;
    if (date == 0 && field && !field->IsEmpty())
        throw std::runtime_error("the networks' issue date is wrong");
    return date;
}

bool SaveLansFile(const std::wstring& fileName, TXMLObject& root) {
    TLansFileRec file{.Header = {.Code = TLansFile::kCode}};
    ForEachChild(&root, L"VeskLan", [&](TXMLObject& network) {
        TLan lan;
        if (!lan.Load(network))
            return;
        if (file.Cards.empty())
            file.Header.CityName = lan.MapName;
        TConv::SaveLan(lan, file.Cards.emplace_back(), file.Addresses);
    });
    if (file.Cards.empty())
        return false;

    if (std::wstring name = root.GetFieldValueEx(L"MapName"); !name.empty())
        file.Header.CityName = std::move(name);
    file.Header.BaseDate = ReadIssueDate(root);
    TLansFile::Write(fileName, file);
    return true;
}

bool SaveCardFile(const std::wstring& fileName, TXMLObject& root) {
    TLan lan;
    if (!lan.Load(root))
        return false;
    TCardFileRec file{.Header = {.Code = TCardFile::kCode, .CityName = lan.MapName}};
    TConv::SaveLan(lan, file.Card, file.Addresses);
    TCardFile::Write(fileName, file);
    return true;
}

/// Of the picture file without what stands before it.
std::string IconOf(std::string_view tradeMark) {
    constexpr std::size_t kBeforePicture = 4;
    const std::string bytes = DecodeBase64(tradeMark);
    return bytes.size() <= kBeforePicture ? "" : EncodeBase64(std::string_view(bytes).substr(kBeforePicture));
}

TAddressRec AddAddress(TAddrTableRec& table, const TLanAddress& address) {
    return {TAddrTable::Add(table, address.City, address.Street, address.House, kUnresolved,
                            static_cast<DWORD>(address.uid))};
}

TBranchRec BranchOf(const TLanOffice& office, TAddrTableRec& table) {
    TBranchRec branch{.Address = office.Address ? AddAddress(table, *office.Address) : TAddressRec{kUnresolved},
                      .EMail = office.EMail,
                      .Website = office.Site};
    for (const TLanPhone& phone : office.Phones)
        branch.Phones.push_back({phone.Number, phone.Owner, phone.IsFax});
    return branch;
}

} // namespace

bool TConv::Convert(const std::wstring& fileName, const std::wstring& folder) {
    TXMLDocument document;
    if (document.LoadDocument(fileName) != TXMLDocument::Done)
        return false;
    TXMLObject& root = *document.Root();
    std::filesystem::path path = Platform::NativePath(fileName);
    if (EqualNoLatinCase(root.NodeName(), L"VeskLans")) {
        path = Platform::NativePath(folder) / path.filename().replace_extension(".jqlf");
        return SaveLansFile(Platform::FromUtf8(path.string()), root);
    }
    return EqualNoLatinCase(root.NodeName(), L"VeskLan") &&
           SaveCardFile(Platform::FromUtf8(path.replace_extension(".jqcf").string()), root);
}

void TConv::SaveLan(const TLan& lan, TCardRec& card, TAddrTableRec& table) {
    card.ContactPerson = lan.ContPers;
    card.ContactData = lan.ContPhone.Number + L"\r\n" + lan.ContPhone.Owner;
    card.IssueDate = lan.IssueDate;
    card.Title = lan.ProviderName;
    card.Icon = IconOf(lan.TradeMark);
    card.Description = lan.Description;
    card.Comments = lan.Comments;
    card.VeskOrgName = lan.Link;
    for (const TLanOffice& office : lan.Filials)
        card.Branches.push_back(BranchOf(office, table));
    for (const TLanAddress& house : lan.Houses)
        card.Connections.push_back(AddAddress(table, house));
}

} // namespace LumoLan
