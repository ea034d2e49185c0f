#pragma once

#include "platform/Types.h"
#include "update/http/up_server_descr.h"
#include "update/packages/PackageInfo.h"

// The requests of the older protocol that post a list of packages (README.md). Each is one try on the caller's thread,
// and throws Tesvil::exception, also for an empty list. An entry of the answer whose name or version is not safe in a
// file's name is logged and left out.

namespace UpdateServerLib {

/// A package that the client holds.
struct packet_to_query_descr {
    std::string src_pkg;
    std::uint32_t src_size = 0;
    std::string hash;
    std::string src_hash_value;
};

struct delta_packet_descr {
    std::string pkg; ///< The full name of the package to which the delta leads.
    std::string src_ver;
    std::int32_t delta_size = 0;
};

/// A package that the client wants.
struct packet_to_prepare_descr {
    std::string pkg;
    /// The version that it holds, or empty; the rest describes that one.
    std::string src_ver;
    std::uint32_t src_size = 0;
    std::string hash;
    std::string src_hash_value;
};

enum class PrepareStatus { Ready, Download, Prepare, Fault };

struct prepare_packet_descr {
    std::string pkg;
    std::string src_ver; ///< Empty when it comes whole.
    PrepareStatus status = PrepareStatus::Ready;
    std::int32_t size = 0; ///< As the server says it, and so maybe negative.
    std::string msg;
};

std::vector<delta_packet_descr> QueryDeltaList(const AtlHttpClient::up_server_descr& server,
                                               const std::vector<packet_to_query_descr>& packages, HANDLE stopEvent);

std::vector<prepare_packet_descr> PreparePackages(const AtlHttpClient::up_server_descr& server,
                                                  const std::vector<packet_to_prepare_descr>& packages,
                                                  HANDLE stopEvent);

/// The descriptions of these packages, without those that the key has not signed. Unless the folder is empty, each is
/// also stored there as FULL_NAME.info, whole or not at all. The folder ends with a separator. `refused` gets the names
/// of those that somebody else has signed, or nobody.
std::vector<V3::PackageInfo> GetFilteredInfoList(const AtlHttpClient::up_server_descr& server,
                                                 const std::vector<std::string>& names, const std::string& key,
                                                 const std::wstring& folder, HANDLE stopEvent,
                                                 std::set<std::string>* refused = nullptr);

} // namespace UpdateServerLib
