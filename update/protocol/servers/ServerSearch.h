#pragma once

#include "update/protocol/choice/ChooseServer.h"
#include "update/protocol/proxy/ProxyKeeper.h"

namespace UpdateUtil {

/// Chooses a server by the program's proxy settings, and when there is none, by one proxy candidate after the other.
class ServerSearch {
public:
    explicit ServerSearch(ProxyKeeper& keeper) : m_keeper(keeper) {}

    /// The result of the last try; the list must not be empty. It throws as the keeper and ChooseServer do.
    UpdateServerLib::ServerChoice Run(const std::vector<std::wstring>& servers, HANDLE stopEvent) const;

private:
    ProxyKeeper& m_keeper;
};

} // namespace UpdateUtil
