# Compiler settings. Every target has exactly the same ones, or the compiler refuses the shared precompiled header.

set(VESK_FLAVOUR default CACHE STRING "default, debug or sanitize")
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
# A program finds our shared library beside itself, wherever both are copied; a change in it relinks nothing.
set(CMAKE_BUILD_WITH_INSTALL_RPATH ON)
set(CMAKE_INSTALL_RPATH "$ORIGIN")
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ccache)

# Warnings are errors where our own compiler builds, GCC 12. Others warn of more, and nobody's build fails on that.
set(strict $<$<VERSION_LESS:$<CXX_COMPILER_VERSION>,13>:-Werror>)
# Variables, which a debugger shows, make all files larger; for the others the lines of a stack do.
set(known $<IF:$<STREQUAL:${VESK_FLAVOUR},debug>,-g,-g1>)
# Where a processor multiplies and adds in one step, as arm64, it would round once, not twice: without the last of these
# samplecity makes other towns there from the same seed.
add_library(settings INTERFACE)
target_compile_options(settings INTERFACE
    -std=c++20 -fPIC -fno-semantic-interposition -pthread ${known} -Wall -Wextra ${strict} -Wno-missing-field-initializers
    -ffile-prefix-map=${CMAKE_SOURCE_DIR}=. -ffp-contract=off)
target_link_options(settings INTERFACE -pthread -fuse-ld=lld -Wl,--as-needed)

if(VESK_FLAVOUR STREQUAL "sanitize")
    set(sanitizers -fsanitize=address,undefined -fno-sanitize-recover=all)
    target_compile_options(settings INTERFACE -O0 ${sanitizers})
    target_link_options(settings INTERFACE ${sanitizers})
elseif(VESK_FLAVOUR STREQUAL "debug")
    target_compile_options(settings INTERFACE -O0)
else()
    # GCC 12 sees overlapping copies in ordinary string concatenation at this level.
    target_compile_options(settings INTERFACE -O2 -Wno-restrict)
endif()

# The header is named by a relative path, so that checkouts in different places share their ccache entries.
file(RELATIVE_PATH header ${CMAKE_BINARY_DIR}/CMakeFiles/precompiled.dir ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
file(CONFIGURE OUTPUT Precompiled.cpp CONTENT "")
add_library(precompiled OBJECT ${CMAKE_BINARY_DIR}/Precompiled.cpp)
target_link_libraries(precompiled PRIVATE settings)
target_precompile_headers(precompiled PRIVATE "\"${header}\"")
