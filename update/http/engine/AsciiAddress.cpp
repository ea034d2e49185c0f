#include "update/http/engine/AsciiAddress.h"

#include "platform/programs/LateLibrary.h"

#include <idn2.h>

#include <algorithm>
#include <memory>

namespace UpdATLEx {
namespace {

struct IdnLibrary {
    const Platform::LateLibrary library{"libidn2.so.0"};
    decltype(&idn2_lookup_u8) lookup = library["idn2_lookup_u8"];
    decltype(&idn2_free) free = library["idn2_free"];
};

std::string AsciiName(const std::string& name) {
    static const IdnLibrary idn;
    std::uint8_t* form = nullptr;
    if (idn.lookup(reinterpret_cast<const std::uint8_t*>(name.c_str()), &form, IDN2_NFC_INPUT | IDN2_NONTRANSITIONAL) !=
        IDN2_OK)
        return name;
    const std::unique_ptr<std::uint8_t, decltype(idn.free)> owner(form, idn.free);
    return reinterpret_cast<const char*>(form);
}

bool IsAscii(std::string_view text) {
    return std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; });
}

} // namespace

std::string AsciiAddress(std::string_view address) {
    constexpr std::string_view kSchemeEnd = "://";
    const std::size_t scheme = address.find(kSchemeEnd);
    const std::size_t start = scheme == address.npos ? 0 : scheme + kSchemeEnd.size();
    const std::string_view authority = address.substr(start, address.find_first_of("/?#", start) - start);
    const std::size_t user = authority.rfind('@') + 1;
    const std::string_view name = authority.substr(user, authority.find(':', user) - user);
    if (IsAscii(name))
        return std::string(address);
    return std::string(address).replace(start + user, name.size(), AsciiName(std::string(name)));
}

} // namespace UpdATLEx
