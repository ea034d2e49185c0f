#pragma once

#include "update/http/CurlHttpRequester.h"
#include "update/protocol/ProtocolVersion.h"

#include <vector>

namespace UpdateServerLib {
namespace FastestServerLookup {

struct Candidate {
    std::wstring server;
    /// Returns when the server has answered, and throws otherwise. It must give up once the predicate is true.
    std::function<void(Curl::StopPredicate)> check;
    ProtocolVersion protocol;
};

struct LookupResult {
    std::wstring server; ///< Empty when no check has succeeded.
    ProtocolVersion protocol = ProtocolVersion::Preparing;
    /// Credentials were refused, and there is no winner.
    bool authenticationFailed = false;
    /// A winner that came before the stop is named all the same.
    bool stopped = false;
    /// Those that answered 500 to 599, each once and in the order of their failures; never the winner.
    std::vector<std::wstring> unavailableServers;
};

/// Runs all checks at once, each on a thread of its own; the first to succeed wins and ends the others. It returns when
/// all have ended, and has no time limit of its own.
LookupResult FindFastestServer(const std::vector<Candidate>& candidates, HANDLE stopEvent);

} // namespace FastestServerLookup

/// Tries the proxy's credentials with a request to any one of the servers, of which there must be some. False when they
/// are refused, which sets `refused`, and when the time runs out. Without credentials it is true at once.
bool CheckProxyAuthentication(const std::vector<std::wstring>& servers, const ProxyParams& proxy, HANDLE stopEvent,
                              bool& refused, DWORD timeout);

} // namespace UpdateServerLib
