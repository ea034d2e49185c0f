#include "core/system/Publisher.h"

#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "platform/programs/Libraries.h"

#include <algorithm>
#include <boost/algorithm/string.hpp>
#include <cryptopp/base64.h>
#include <cryptopp/hex.h>
#include <filesystem>
#include <fstream>

namespace {

constexpr char kFile[] = "publisher.conf";
constexpr char kKeyBegin[] = "-----BEGIN PUBLIC KEY-----", kKeyEnd[] = "-----END PUBLIC KEY-----";
/// Some editors begin a file with it.
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

std::vector<std::wstring> SplitAddresses(const std::string& text) {
    std::vector<std::wstring> addresses;
    std::istringstream words(text);
    for (std::string address; words >> address;) {
        boost::trim_right_if(address, boost::is_any_of("/"));
        addresses.push_back(AnsiToWide(address));
    }
    return addresses;
}

std::vector<std::wstring> MadeUpServers() {
    std::vector<std::wstring> servers;
    for (int number = 1; number <= 10; ++number)
        servers.push_back(L"http://update" + std::to_wstring(number) + L".vesk.test/ver3");
    return servers;
}

/// The rest of the PEM block.
std::string ReadKey(std::istream& file) {
    std::string key;
    CryptoPP::Base64Decoder decoder(new CryptoPP::HexEncoder(new CryptoPP::StringSink(key)));
    for (std::string line; std::getline(file, line) && !line.starts_with(kKeyEnd);)
        decoder.Put(reinterpret_cast<const CryptoPP::byte*>(line.data()), line.size());
    decoder.MessageEnd();
    return key;
}

using Setter = void (*)(Publisher& publisher, const std::string& value);
constexpr std::pair<std::string_view, Setter> kSetters[] = {
    {"update_servers",
     [](Publisher& publisher, const std::string& value) { publisher.updateServers = SplitAddresses(value); }},
    {"feedback_host",
     [](Publisher& publisher, const std::string& value) { publisher.feedbackHost = AnsiToWide(value); }},
    {"plugins_page", [](Publisher& publisher, const std::string& value) { publisher.pluginsPage = AnsiToWide(value); }},
    {"private_key", [](Publisher& publisher, const std::string& value) { publisher.privateKeyFile = value; }},
};

/// "name = value"
void Take(Publisher& publisher, const std::string& line) {
    std::istringstream parts(line);
    std::string name, value;
    std::getline(std::getline(parts, name, '='), value);
    boost::trim(name);
    boost::trim(value);
    const auto setter = std::ranges::find(kSetters, name, &std::pair<std::string_view, Setter>::first);
    if (setter == std::end(kSetters))
        publisher.unknownNames.push_back(name);
    else if (!value.empty())
        setter->second(publisher, value);
}

/// The platform's library lies in the program's folder.
std::filesystem::path FileBesideThePrograms() {
    const HMODULE platform = Platform::ModuleAt(reinterpret_cast<const void*>(&Platform::ModuleAt));
    return std::filesystem::path(WideToAnsi(ModuleFilePath(platform))).replace_filename(kFile);
}

} // namespace

const Publisher& GetPublisher() {
    static const Publisher publisher = [] {
        const std::filesystem::path path = FileBesideThePrograms();
        std::ifstream file(path.is_absolute() ? path : std::filesystem::path());
        Publisher read = ReadPublisher(file);
        if (read.updateServers.empty())
            read.updateServers = MadeUpServers();
        return read;
    }();
    return publisher;
}

Publisher ReadPublisher(std::istream& file) {
    Publisher publisher;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with(kByteOrderMark))
            line.erase(0, kByteOrderMark.size());
        if (line.starts_with(kKeyBegin)) {
            publisher.packageKey = ReadKey(file);
            continue;
        }
        boost::trim(line);
        if (!line.empty() && !line.starts_with('#'))
            Take(publisher, line);
    }
    return publisher;
}
