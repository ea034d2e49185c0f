#include "core/system/Publisher.h"

#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "platform/programs/Libraries.h"

#include <boost/algorithm/string.hpp>
#include <cryptopp/base64.h>
#include <cryptopp/hex.h>
#include <filesystem>
#include <fstream>

namespace {

constexpr char kFile[] = "publisher.conf";
constexpr char kKeyBegin[] = "-----BEGIN PUBLIC KEY-----", kKeyEnd[] = "-----END PUBLIC KEY-----";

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

void Take(Publisher& publisher, const std::string& name, const std::string& value) {
    if (value.empty())
        return;
    if (name == "update_servers")
        publisher.updateServers = SplitAddresses(value);
    else if (name == "feedback_host")
        publisher.feedbackHost = AnsiToWide(value);
    else if (name == "plugins_page")
        publisher.pluginsPage = AnsiToWide(value);
    else if (name == "private_key")
        publisher.privateKeyFile = value;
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
        return ReadPublisher(file);
    }();
    return publisher;
}

Publisher ReadPublisher(std::istream& file) {
    Publisher publisher;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with(kKeyBegin)) {
            publisher.packageKey = ReadKey(file);
            continue;
        }
        const std::size_t equals = line.find('=');
        if (line.starts_with('#') || equals == line.npos)
            continue;
        Take(publisher, boost::trim_copy(line.substr(0, equals)), boost::trim_copy(line.substr(equals + 1)));
    }
    if (publisher.updateServers.empty())
        publisher.updateServers = MadeUpServers();
    return publisher;
}
