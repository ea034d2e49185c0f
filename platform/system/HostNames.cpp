#include "platform/system/HostNames.h"

#include <netdb.h>

#include <memory>

namespace Platform {

std::optional<std::string> ReverseLookUp(const std::string& host) {
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, nullptr, &found) != 0)
        return std::nullopt;
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, freeaddrinfo);

    char name[NI_MAXHOST];
    if (getnameinfo(found->ai_addr, found->ai_addrlen, name, sizeof name, nullptr, 0, NI_NAMEREQD) != 0)
        return std::nullopt;
    return name;
}

} // namespace Platform
