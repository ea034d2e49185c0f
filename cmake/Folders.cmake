include(GoogleTest)

# vesk_add_folders(ENGINES folder... PROGRAM folder... EXECUTABLES folder...)
#
# Reads the CMakeLists.txt of each folder in this order. The program's folders call each other in both directions, so
# they are linked as one group, and as objects: classes that only register themselves must reach the program.
function(vesk_add_folders)
    cmake_parse_arguments(PARSE_ARGV 0 arg "" "" "ENGINES;PROGRAM;EXECUTABLES")
    set(folders ${arg_ENGINES} ${arg_PROGRAM} ${arg_EXECUTABLES})
    set(VESK_PROGRAM_FOLDERS ${arg_PROGRAM})

    # The links are made anew at each configure, so a folder taken off a list does not stay visible.
    file(REMOVE_RECURSE ${CMAKE_BINARY_DIR}/include)

    add_custom_target(late_libraries)
    foreach(folder IN LISTS folders)
        if(";${folders}" MATCHES ";(${folder}/[^;]+)")
            message(FATAL_ERROR "The folder ${CMAKE_MATCH_1} lies inside the folder ${folder}")
        endif()
        add_subdirectory(${folder})
    endforeach()

    # Everything waits for the precompiled header, and so for this check.
    add_custom_target(check_includes sh cmake/check_includes.sh ${folders}
        COMMAND python3 -B cmake/check_ids.py ${folders}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Checking the paths of included headers, and the interfaces' ids")
    add_dependencies(precompiled check_includes)

    add_library(program INTERFACE)
    foreach(folder IN LISTS arg_PROGRAM)
        string(REPLACE "/" "_" name ${folder})
        target_link_libraries(program INTERFACE $<TARGET_OBJECTS:${name}> ${name})
    endforeach()
endfunction()

# vesk_folder(PATH [SHARED | LATE] [USES folder...] [MEETS folder...] [LAYERS sub-folder...] [LIBS library...]
#             [TESTS_RUN target...])
#
# Builds every source below the folder PATH. For map/engine it makes the targets
#   map_engine        the library; or, when the folder has a Main.cpp, a program named like the path's last word
#   map_engine_test   the tests: all *Test.cpp, with their helpers from sub-folders named "testing"
#   map_engine_checks all that its tests and scripts (DriveScripts.cmake) need
#
# SHARED     the library is a shared one, and lies beside the programs
# LATE       likewise, but nothing links it: the platform loads it when it is needed, so that programs start sooner
# USES       folders whose headers this one may include, together with the folders that those use
# MEETS      folders of the program of which this one sees the front door: the headers that lie directly in them
# LAYERS     its own sub-folders, lowest first: the build fails when one includes a header from a later one
# LIBS       outside libraries (Libraries.cmake); the folders above do not see their headers
# TESTS_RUN  what the tests need ready when they run: a program, or sample_town (SampleCities.cmake)
function(vesk_folder path)
    cmake_parse_arguments(PARSE_ARGV 1 arg "SHARED;LATE" "" "USES;MEETS;LAYERS;LIBS;TESTS_RUN")
    string(REPLACE "/" "_" name ${path})
    list(TRANSFORM arg_LIBS PREPEND "lib::")
    foreach(folder IN LISTS arg_MEETS)
        if(NOT path IN_LIST VESK_PROGRAM_FOLDERS OR NOT folder IN_LIST VESK_PROGRAM_FOLDERS)
            message(FATAL_ERROR "${path} cannot meet ${folder}: only the program's folders meet")
        endif()
    endforeach()

    if(arg_LAYERS)
        add_custom_target(${name}_layers sh cmake/check_layers.sh ${path} ${arg_LAYERS}
            WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Checking the order of the folders in ${path}")
        add_dependencies(precompiled ${name}_layers) # for which everything waits
    endif()

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
    set(tests ${sources})
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$|(^|/)testing/")
    list(REMOVE_ITEM sources ${tests} Main.cpp)
    list(APPEND sources ${CMAKE_BINARY_DIR}/Precompiled.cpp)

    set(visible ${path})
    set(used)
    foreach(folder IN LISTS arg_USES)
        string(REPLACE "/" "_" other ${folder})
        if(NOT TARGET ${other})
            message(FATAL_ERROR "${path} cannot use ${folder}, which does not come before it")
        endif()
        get_target_property(inherited ${other} VESK_VISIBLE)
        list(APPEND visible ${inherited})
        list(APPEND used ${other})
    endforeach()
    list(REMOVE_DUPLICATES visible)

    set(code ${name})
    if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/Main.cpp)
        set(code ${name}_code)
    endif()

    # What an executable of this folder links. With a folder "resources" it has those in place of the program's.
    set(resources resources)
    if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/resources)
        set(resources ${name}_resources)
        vesk_resources(${resources} ${CMAKE_CURRENT_SOURCE_DIR}/resources)
    endif()
    set(linked ${resources} ${arg_LIBS})
    if(NOT path IN_LIST VESK_PROGRAM_FOLDERS)
        list(APPEND linked ${code})
    endif()
    foreach(folder IN LISTS VESK_PROGRAM_FOLDERS)
        if(folder IN_LIST visible)
            list(APPEND linked program)
            break()
        endif()
    endforeach()

    if(NOT code STREQUAL name)
        cmake_path(GET path FILENAME executable)
        add_library(${code} OBJECT ${sources})
        add_executable(${executable} Main.cpp)
        add_dependencies(${executable} late_libraries)
        # The old tag also holds for what the program loads: plug-ins of others name no folder.
        target_link_options(${executable} PRIVATE LINKER:--disable-new-dtags)
        _vesk_target(${executable} "${visible}" "" ${linked})
    elseif(path IN_LIST VESK_PROGRAM_FOLDERS)
        add_library(${code} OBJECT ${sources})
    elseif(arg_SHARED)
        add_library(${code} SHARED ${sources})
        set_target_properties(${code} PROPERTIES OUTPUT_NAME vesk-${name} DEFINE_SYMBOL "")
        target_link_options(${code} PRIVATE LINKER:-Bsymbolic-functions,--exclude-libs,ALL)
    elseif(arg_LATE)
        add_library(${code} MODULE ${sources})
        set_target_properties(${code} PROPERTIES OUTPUT_NAME vesk-${name})
        add_dependencies(late_libraries ${code})
    else()
        add_library(${code} STATIC ${sources})
    endif()
    _vesk_target(${code} "${visible}" "${arg_MEETS}" ${arg_LIBS})
    _vesk_show_texts(${resources} ${code})
    target_link_libraries(${code} PUBLIC ${used})
    set_target_properties(${code} PROPERTIES VESK_VISIBLE "${visible}")

    add_custom_target(${name}_checks ALL)
    set_property(GLOBAL APPEND PROPERTY VESK_FOLDERS ${path})
    if(tests)
        add_executable(${name}_test ${tests})
        _vesk_target(${name}_test "${visible};testing" "${arg_MEETS}" testing ${linked})
        _vesk_show_texts(${resources} ${name}_test)
        if(arg_TESTS_RUN)
            add_dependencies(${name}_test ${arg_TESTS_RUN})
        endif()
        _vesk_discover_tests(${name} ${path})
    endif()
endfunction()

function(_vesk_discover_tests name label)
    add_dependencies(${name}_checks ${name}_test)
    add_dependencies(${name}_test late_libraries)
    set_target_properties(${name}_test PROPERTIES
        RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests INSTALL_RPATH "$ORIGIN/../bin")
    gtest_discover_tests(${name}_test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                         PROPERTIES LABELS ${label} TIMEOUT 900)
endfunction()

# Gives a target the common settings, the libraries in ARGN, and an include folder with links to what it may see.
function(_vesk_target target visible met)
    set(links ${CMAKE_BINARY_DIR}/include/${target})
    foreach(folder IN LISTS visible)
        _vesk_link(${links} ${folder})
    endforeach()
    # A link made through a visible folder's link would replace the header in the source tree.
    list(REMOVE_ITEM met ${visible})
    foreach(folder IN LISTS met)
        file(GLOB door CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/${folder}/*.h)
        foreach(header IN LISTS door)
            _vesk_link(${links} ${header})
        endforeach()
    endforeach()
    target_include_directories(${target} PRIVATE ${links})
    target_link_libraries(${target} PRIVATE settings ${ARGN})
    target_precompile_headers(${target} REUSE_FROM precompiled)
endfunction()

function(_vesk_link links path)
    cmake_path(GET path PARENT_PATH parent)
    file(MAKE_DIRECTORY ${links}/${parent})
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${path} ${links}/${path} SYMBOLIC)
endfunction()
