#include "update/protocol/ListRequests.h"

#include "core/text/Conversion.h"
#include "update/http/Requests.h"
#include "update/protocol/answers/InfoPackagesFile.h"
#include "update/protocol/answers/LineAnswers.h"

namespace UpdateServerLib {

using namespace AtlHttpClient;

namespace {

std::string Attribute(std::string_view name, std::string_view value) {
    return std::string(" ").append(name).append("=\"").append(value).append("\"");
}

std::string SourceAttributes(std::uint32_t size, const std::string& hash, const std::string& hashValue) {
    return Attribute("src_size", std::to_string(size)) + Attribute("hash", hash) +
           Attribute("src_hash_value", hashValue);
}

std::string RequestLine(const packet_to_query_descr& package) {
    return "<req_deltadesc" + Attribute("src_pkg", package.src_pkg) +
           SourceAttributes(package.src_size, package.hash, package.src_hash_value) + " />\n";
}

std::string RequestLine(const packet_to_prepare_descr& package) {
    std::string line = "<req_prepare" + Attribute("pkg", package.pkg);
    if (!package.src_ver.empty())
        line += Attribute("src_ver", package.src_ver) +
                SourceAttributes(package.src_size, package.hash, package.src_hash_value);
    return line + " />\n";
}

std::string RequestLine(const std::string& name) {
    return "<req_pkginfo" + Attribute("name", name) + " />\n";
}

template <class Package>
std::string PostList(const up_server_descr& server, const std::string& path, const std::vector<Package>& packages,
                     HANDLE stopEvent) {
    if (packages.empty())
        throw Tesvil::exception("Пустой список пакетов в запросе " + path);

    std::string body;
    for (const Package& package : packages)
        body += RequestLine(package);
    return UpdHttpRequest(server, stopEvent).Post(AnsiToWide(path), body + '\n');
}

} // namespace

std::vector<delta_packet_descr> QueryDeltaList(const up_server_descr& server,
                                               const std::vector<packet_to_query_descr>& packages, HANDLE stopEvent) {
    return ParseDeltaListAnswer(PostList(server, "/querydeltalist", packages, stopEvent));
}

std::vector<prepare_packet_descr>
PreparePackages(const up_server_descr& server, const std::vector<packet_to_prepare_descr>& packages, HANDLE stopEvent) {
    return ParsePrepareAnswer(PostList(server, "/prepare", packages, stopEvent));
}

std::vector<V3::PackageInfo> GetFilteredInfoList(const up_server_descr& server, const std::vector<std::string>& names,
                                                 const std::string& key, const std::wstring& folder, HANDLE stopEvent,
                                                 std::set<std::string>* refused) {
    return V3::ReadInfoPackagesFile(PostList(server, "/filteredinfolist", names, stopEvent), key, folder, refused);
}

} // namespace UpdateServerLib
