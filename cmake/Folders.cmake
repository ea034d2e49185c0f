# vesk_folder(PATH [USES folder...] [LIBS library...] [TESTS_RUN target...])
#
# Builds every source below the folder PATH. For map/engine it makes the targets
#   map_engine        the library; or, when the folder has a Main.cpp, the program of that name
#   map_engine_test   the tests: all *Test.cpp, with their helpers from sub-folders named "testing"
#
# USES       folders whose headers this one may include, together with the folders that those use
# LIBS       outside libraries (Libraries.cmake); the folders above do not see their headers
# TESTS_RUN  what the tests need ready when they run: a program, or sample_town (SampleCities.cmake)
function(vesk_folder path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "USES;LIBS;TESTS_RUN")
    string(REPLACE "/" "_" name ${path})
    list(TRANSFORM arg_LIBS PREPEND "lib::")

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
    set(tests ${sources})
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$|(^|/)testing/")
    list(REMOVE_ITEM sources ${tests} Main.cpp)

    set(visible ${path})
    set(used)
    foreach(folder IN LISTS arg_USES)
        string(REPLACE "/" "_" other ${folder})
        get_target_property(inherited ${other} VESK_VISIBLE)
        list(APPEND visible ${inherited})
        list(APPEND used ${other})
    endforeach()
    list(REMOVE_DUPLICATES visible)

    set(code ${name})
    if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/Main.cpp)
        # Objects, not an archive: sources that only register themselves must reach the program.
        set(code ${name}_code)
        add_library(${code} OBJECT ${sources} ${CMAKE_BINARY_DIR}/Precompiled.cpp)
        add_executable(${name} Main.cpp)
        _vesk_target(${name} "${visible}" ${code} ${arg_LIBS})
    else()
        add_library(${code} STATIC ${sources} ${CMAKE_BINARY_DIR}/Precompiled.cpp)
    endif()
    _vesk_target(${code} "${visible}" ${arg_LIBS})
    target_link_libraries(${code} PUBLIC ${used})
    set_target_properties(${code} PROPERTIES VESK_VISIBLE "${visible}")

    if(tests)
        add_executable(${name}_test ${tests})
        _vesk_target(${name}_test "${visible};testing" ${code} testing ${arg_LIBS})
        set_target_properties(${name}_test PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
        if(arg_TESTS_RUN)
            add_dependencies(${name}_test ${arg_TESTS_RUN})
        endif()
        gtest_discover_tests(${name}_test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                             PROPERTIES LABELS ${path} TIMEOUT 900)
    endif()
endfunction()

# Gives a target the common settings, the libraries in ARGN, and an include folder with a link to each visible folder.
function(_vesk_target target visible)
    set(links ${CMAKE_BINARY_DIR}/include/${target})
    foreach(folder IN LISTS visible)
        cmake_path(GET folder PARENT_PATH parent)
        file(MAKE_DIRECTORY ${links}/${parent})
        file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${folder} ${links}/${folder} SYMBOLIC)
    endforeach()
    target_include_directories(${target} PRIVATE ${links})
    target_link_libraries(${target} PRIVATE settings ${ARGN})
    target_precompile_headers(${target} REUSE_FROM precompiled)
endfunction()

include(GoogleTest)

# The links are made anew at each configure, so a folder taken off a list does not stay visible.
file(REMOVE_RECURSE ${CMAKE_BINARY_DIR}/include)
