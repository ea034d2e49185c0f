#include "tools/samplecity/networks/NetworkDocuments.h"

#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "platform/files/FileContent.h"
#include "tools/samplecity/pictures/Artwork.h"

#include <cryptopp/base64.h>

namespace SampleCity {
namespace {

/// The text follows the tag at once: that is how the plug-in knows a city's document.
std::string Element(std::string_view name, std::string_view content) {
    std::string element = "<";
    return element.append(name).append(">").append(content).append("</").append(name).append(">\n");
}

std::string Field(std::string_view name, std::wstring_view text) {
    return Element(name, WideToUtf8(XmlEscape(text)));
}

std::string AddressElement(const City& city, const HouseName& house) {
    const Street& street = city.streets[house.street];
    return Element("Address", Field("City", city.settlements[street.settlement].name) + Field("Street", street.name) +
                                  Field("HouseNr", house.number));
}

std::string PhoneElement(std::string_view name, std::wstring_view number, std::wstring_view owner, bool isFax = false) {
    return Element(name, Field("Number", number) + Field("Owner", owner) + Element("IsFax", isFax ? "TRUE" : "FALSE"));
}

std::string OfficeElement(const City& city, const NetworkOffice& office) {
    const std::string phones = PhoneElement("PhoneItem", office.phone, L"абонентский отдел") +
                               PhoneElement("PhoneItem", office.fax, L"", true);
    return Element("Office", AddressElement(city, office.house) + Element("Phones", phones) +
                                 Field("EMail", office.mail) + Field("Web", office.site));
}

/// The picture, behind its length in four bytes.
std::string TradeMark(std::wstring_view name) {
    constexpr int kSize = 16;
    const Picture picture = DrawIcon(name, kSize);
    const auto length = static_cast<std::uint32_t>(picture.size());
    std::string text;
    CryptoPP::Base64Encoder encoder(new CryptoPP::StringSink(text), false);
    encoder.Put(reinterpret_cast<const CryptoPP::byte*>(&length), sizeof length);
    encoder.Put(picture.data(), picture.size());
    encoder.MessageEnd();
    return text;
}

std::string DateText(std::chrono::year_month_day date) {
    const unsigned month = static_cast<unsigned>(date.month()), day = static_cast<unsigned>(date.day());
    return std::to_string(static_cast<int>(date.year()) * 10'000 + month * 100 + day);
}

std::string NetworkElement(const City& city, const Network& network, std::wstring_view mapName,
                           const Edition& edition) {
    std::string mainOffice, otherOffices, houses;
    for (const NetworkOffice& office : network.offices)
        (mainOffice.empty() ? mainOffice : otherOffices) += OfficeElement(city, office);
    for (const HouseName& house : network.houses)
        houses += Element("HouseItem", AddressElement(city, house));
    return Element("VeskLan",
                   Element("Identifier", Field("MapName", mapName) + Field("ProviderName", network.name) +
                                             Element("IssueDate", DateText(edition.issued)) +
                                             Element("TradeMark", TradeMark(network.name))) +
                       mainOffice + Element("Filials", otherOffices) + Field("Description", network.description) +
                       Field("Comments", network.comments) +
                       Element("Contact", Field("ContactPerson", network.contactPerson) +
                                              PhoneElement("ContactPhone", network.contactPhone, L"приёмная")) +
                       Element("CardLink", Element("IsLinked", network.firm.empty() ? "FALSE" : "TRUE") +
                                               Field("CardName", network.firm)) +
                       Element("Houses", houses));
}

void Write(const std::filesystem::path& path, const std::string& root) {
    constexpr std::string_view kDeclaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
    if (!::Platform::ReplaceFileContent(Utf8ToWide(path.string()), std::string(kDeclaration) + root))
        throw std::runtime_error("can't write " + path.string());
}

} // namespace

void WriteNetworks(const City& city, std::wstring_view mapName, const Edition& edition,
                   const std::filesystem::path& folder, const std::string& name) {
    std::string directory = Field("MapName", mapName);
    for (const Network& network : std::span(city.networks).first(city.networks.size() - 1))
        directory += NetworkElement(city, network, mapName, edition);
    std::filesystem::create_directories(folder);
    Write(folder / (name + ".jql"), Element("VeskLans", directory));
    Write(folder / (name + "-newest.xml"), NetworkElement(city, city.networks.back(), mapName, edition));
}

} // namespace SampleCity
