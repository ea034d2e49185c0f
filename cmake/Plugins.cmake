# Plug-ins, and the kit with which others build theirs (plugins/README.md).

# What every plug-in links: the API's tables, and the helpers of api/util/ApiCall.h. They need only the platform.
function(_vesk_plugin_support)
    if(TARGET plugin_support)
        return()
    endif()
    add_library(plugin_support STATIC ${CMAKE_SOURCE_DIR}/api/util/ApiCall.cpp)
    _vesk_plugin_target(plugin_support "")
endfunction()

function(_vesk_plugin_target target visible)
    set(visible platform api/idl ${visible})
    _vesk_target(${target} "${visible}" "" api_idl ${ARGN})
    _vesk_link(${CMAKE_BINARY_DIR}/include/${target} api/util/ApiCall.h)
endfunction()

# vesk_plugin(PATH NAME [INTO folder] [USES folder...] [LIBS library...])
#
# Builds the sources below PATH into bin/Plugins/NAME/NAME.so, or into that folder, and puts PATH/NAME.jqxpi beside it.
# PATH/resources is embedded, PATH/help becomes NAME.chm there, and PATH/*.idl declare interfaces of its own, which are
# included as "PATH/FILE.h". It sees the platform, the API's declarations and the folders that it USES.
#
# For plugins/notes the targets are plugins_notes, plugins_notes_checks and, with any *Test.cpp, plugins_notes_test, which
# has their helpers from sub-folders named "testing".
function(vesk_plugin path plugin)
    cmake_parse_arguments(PARSE_ARGV 2 arg "" "INTO" "USES;LIBS")
    string(REPLACE "/" "_" name ${path})
    set(here ${CMAKE_CURRENT_SOURCE_DIR})
    set(into ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/Plugins/${plugin})
    if(arg_INTO)
        set(into ${arg_INTO})
    endif()
    list(TRANSFORM arg_LIBS PREPEND "lib::")
    string(REPLACE "/" "_" used "${arg_USES}")

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${here} *.cpp)
    set(tests ${sources})
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$|(^|/)testing/")
    list(REMOVE_ITEM sources ${tests})
    _vesk_plugin_support()
    add_library(${name}_code OBJECT ${sources})
    _vesk_plugin_target(${name}_code "${path};${arg_USES}" ${arg_LIBS})
    _vesk_own_interfaces(${name}_code ${path} --own)
    set(linked ${name}_code plugin_support api_idl ${used} ${arg_LIBS})
    if(IS_DIRECTORY ${here}/resources)
        vesk_resources(${name}_resources ${here}/resources)
        _vesk_show_texts(${name}_resources ${name}_code)
        list(APPEND linked ${name}_resources)
    endif()

    set(exports ${CMAKE_SOURCE_DIR}/cmake/exports.map)
    add_library(${name} MODULE)
    target_link_libraries(${name} PRIVATE settings ${linked})
    target_link_options(${name} PRIVATE LINKER:--no-undefined,--undefined-version,--version-script=${exports})
    set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${plugin} LINKER_LANGUAGE CXX LINK_DEPENDS ${exports}
        LIBRARY_OUTPUT_DIRECTORY ${into} INSTALL_RPATH "$ORIGIN/../..")
    configure_file(${plugin}.jqxpi ${into}/${plugin}.jqxpi COPYONLY)

    if(IS_DIRECTORY ${here}/help)
        set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${into})
        vesk_help(${plugin} ${here}/help)
        add_dependencies(${name} ${plugin}_help)
    endif()

    add_custom_target(${name}_checks ALL)
    add_dependencies(${name}_checks ${name})
    set_property(GLOBAL APPEND PROPERTY VESK_FOLDERS ${path})
    if("${tests}" MATCHES "Test\\.cpp")
        add_executable(${name}_test ${tests})
        _vesk_plugin_target(${name}_test "${path};${arg_USES};testing" testing ${linked})
        _vesk_discover_tests(${name} ${path})
    endif()
endfunction()

# As a plug-in's --own, or the program's --part (api/idl/generator/generate.py).
function(_vesk_own_interfaces target path kind)
    file(GLOB own CONFIGURE_DEPENDS *.idl)
    if(NOT own)
        return()
    endif()

    file(GLOB api ${CMAKE_SOURCE_DIR}/api/idl/*.idl ${CMAKE_SOURCE_DIR}/api/idl/generator/*.py)
    set(folder ${CMAKE_BINARY_DIR}/generated/${path})
    set(outputs)
    foreach(declaration IN LISTS own)
        cmake_path(GET declaration STEM stem)
        list(APPEND outputs ${folder}/${stem}.h ${folder}/${stem}.cpp)
    endforeach()
    add_custom_command(OUTPUT ${outputs}
        COMMAND python3 -B ${CMAKE_SOURCE_DIR}/api/idl/generator/generate.py ${kind} ${path} ${folder} ${own}
        DEPENDS ${own} ${api}
        COMMENT "Generating the interfaces of ${path}")
    target_sources(${target} PRIVATE ${outputs})
endfunction()

# The target plugin_kit: the folder plugin-kit/ with all that a plug-in needs to be built apart from this tree.
function(vesk_plugin_kit)
    _vesk_plugin_support()
    add_custom_target(plugin_kit ALL
        COMMAND python3 -B ${CMAKE_SOURCE_DIR}/cmake/plugin_kit.py ${CMAKE_BINARY_DIR}/plugin-kit
                ${CMAKE_BINARY_DIR}/generated $<TARGET_FILE:platform> $<TARGET_FILE:plugin_support> $<TARGET_FILE:api_idl>
        COMMENT "Checking the kit for plug-ins")
    add_dependencies(plugin_kit platform plugin_support api_idl)
endfunction()
