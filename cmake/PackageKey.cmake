# The key pair that signs the sample packages (update/PACKAGES.md). The programs of the build folder trust it; what is
# installed trusts the publisher's (installer/publisher.conf). VESK_PRIVATE_KEY is its private half, of which the build
# folder has a copy, keys/private.pem.

find_program(OPENSSL openssl REQUIRED)

# Leaves a key that exists. Two build folders may be configured at once.
function(_vesk_make_key key)
    cmake_path(GET key PARENT_PATH folder)
    file(MAKE_DIRECTORY ${folder})
    file(CHMOD ${folder} PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE)
    file(LOCK ${folder} DIRECTORY GUARD FUNCTION)
    if(NOT EXISTS ${key})
        message(STATUS "Making the key that signs sample packages: ${key}")
        execute_process(COMMAND ${OPENSSL} genpkey -quiet -algorithm RSA -pkeyopt rsa_keygen_bits:1024
                                -pkeyopt rsa_keygen_pubexp:17 -out ${key}.new COMMAND_ERROR_IS_FATAL ANY)
        file(CHMOD ${key}.new PERMISSIONS OWNER_READ OWNER_WRITE)
        file(RENAME ${key}.new ${key})
    endif()
endfunction()

set(VESK_PRIVATE_KEY ${CMAKE_SOURCE_DIR}/.cache/keys/private.pem)
_vesk_make_key(${VESK_PRIVATE_KEY})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${VESK_PRIVATE_KEY})

# A copy, so that ./install can use the build folder on another machine.
file(REMOVE ${CMAKE_BINARY_DIR}/keys/private.pem)
file(COPY ${VESK_PRIVATE_KEY} DESTINATION ${CMAKE_BINARY_DIR}/keys)
execute_process(COMMAND ${OPENSSL} pkey -in ${VESK_PRIVATE_KEY} -pubout OUTPUT_VARIABLE public COMMAND_ERROR_IS_FATAL ANY)
file(CONFIGURE OUTPUT ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/publisher.conf CONTENT "${public}")
