# What the older update client has left on a machine. It becomes the source of BuildSettings.h.

set(codes)
foreach(number RANGE 1 5)
    list(APPEND codes {7C1E52A${number}-3B94-4D6F-9A28-5E0D41C7B36F})
endforeach()
set(VESK_OLD_CENTRE_PRODUCT_CODES "${codes}" CACHE STRING "The product codes of the older update centre")

set(VESK_OLD_CLIENT_PASSPHRASE "velm update client" CACHE STRING
    "The passphrase under which the older update client keeps the proxy's login and password")

# Gives the text as numbers for an initialiser, each byte combined with one of the mask by exclusive or.
function(_vesk_masked result text mask)
    string(HEX "${text}" text)
    string(HEX "${mask}" mask)
    string(LENGTH ${mask} period)
    string(REGEX MATCHALL .. bytes "${text}")
    set(numbers)
    set(position 0)
    foreach(byte IN LISTS bytes)
        string(SUBSTRING ${mask} ${position} 2 other)
        math(EXPR number "0x${byte} ^ 0x${other}")
        string(APPEND numbers "char(${number}), ")
        math(EXPR position "(${position} + 2) % ${period}")
    endforeach()
    set(${result} "${numbers}" PARENT_SCOPE)
endfunction()

set(mask d41b7e06-92c5-4f38-a7d0-63be58f12c94)
_vesk_masked(masked "${VESK_OLD_CLIENT_PASSPHRASE}" ${mask})
list(JOIN VESK_OLD_CENTRE_PRODUCT_CODES [[", L"]] codes)

file(CONFIGURE OUTPUT BuildSettings.cpp @ONLY CONTENT [[
#include "update/settings/store/BuildSettings.h"

const UpdateUtil::BuildSettings& UpdateUtil::GetBuildSettings() {
    static const BuildSettings settings{{L"@codes@"}, {@masked@}, "@mask@"};
    return settings;
}
]])
target_sources(update_settings PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/BuildSettings.cpp)
