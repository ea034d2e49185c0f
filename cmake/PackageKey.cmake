# The key pair that signs update packages (update/PACKAGES.md). It sets
#   VESK_PRIVATE_KEY         the private half; tests find it through the link keys/private.pem of the build folder
#   VESK_PUBLIC_KEY_SOURCE   a source that holds the public half

set(VESK_PACKAGE_KEY "" CACHE FILEPATH "A publisher's private RSA-1024 key (PEM); empty for this checkout's own")
find_program(OPENSSL openssl REQUIRED)

# Leaves a key that exists. Two build folders may be configured at once.
function(_vesk_make_key key)
    cmake_path(GET key PARENT_PATH folder)
    file(MAKE_DIRECTORY ${folder})
    file(CHMOD ${folder} PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE)
    file(LOCK ${folder} DIRECTORY GUARD FUNCTION)
    if(NOT EXISTS ${key})
        message(STATUS "Making the key that signs packages: ${key}")
        execute_process(COMMAND ${OPENSSL} genpkey -quiet -algorithm RSA -pkeyopt rsa_keygen_bits:1024
                                -pkeyopt rsa_keygen_pubexp:17 -out ${key}.new COMMAND_ERROR_IS_FATAL ANY)
        file(CHMOD ${key}.new PERMISSIONS OWNER_READ OWNER_WRITE)
        file(RENAME ${key}.new ${key})
    endif()
endfunction()

function(_vesk_write_public_key key source)
    set(public ${CMAKE_BINARY_DIR}/keys/public.der)
    execute_process(COMMAND ${OPENSSL} pkey -in ${key} -pubout -outform DER -out ${public} COMMAND_ERROR_IS_FATAL ANY)
    file(READ ${public} digits HEX)
    string(TOUPPER ${digits} digits)
    # The algorithm rsaEncryption, and a modulus of 1024 bits.
    if(NOT digits MATCHES "^3081..300D06092A864886F70D01010105000381..003081..02818100")
        message(FATAL_ERROR "${key} is no RSA key of 1024 bits")
    endif()

    file(CONFIGURE OUTPUT ${source} CONTENT [[
#include "update/packages/PublicKey.h"

const std::string& UpdateServerLib::PackagePublicKey() {
    static const std::string key = "@digits@";
    return key;
}
]])
endfunction()

set(VESK_PRIVATE_KEY ${VESK_PACKAGE_KEY})
if(NOT VESK_PRIVATE_KEY)
    set(VESK_PRIVATE_KEY ${CMAKE_SOURCE_DIR}/.cache/keys/private.pem)
    _vesk_make_key(${VESK_PRIVATE_KEY})
endif()
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${VESK_PRIVATE_KEY})

set(VESK_PUBLIC_KEY_SOURCE ${CMAKE_BINARY_DIR}/keys/PublicKey.cpp)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/keys)
file(CREATE_LINK ${VESK_PRIVATE_KEY} ${CMAKE_BINARY_DIR}/keys/private.pem SYMBOLIC)
_vesk_write_public_key(${VESK_PRIVATE_KEY} ${VESK_PUBLIC_KEY_SOURCE})
