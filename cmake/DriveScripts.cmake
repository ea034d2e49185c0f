# Every *.drive file is a test on the sample town, *.city.drive on the middle-sized city (tools/probe/DRIVE.md). It has
# the label of the folder that it lies in, and that folder's target NAME_checks builds what it needs.

file(GLOB scripts CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} *.drive)
file(GLOB entries LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR} *)
list(FILTER entries EXCLUDE REGEX "^(build|\\.)")
foreach(entry IN LISTS entries)
    if(IS_DIRECTORY ${CMAKE_SOURCE_DIR}/${entry})
        file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${entry}/*.drive)
        list(APPEND scripts ${found})
    endif()
endforeach()

get_property(folders GLOBAL PROPERTY VESK_FOLDERS)
foreach(script IN LISTS scripts)
    set(size town)
    if(script MATCHES "\\.city\\.drive$")
        set(size city)
    endif()

    set(bus "")
    if(script MATCHES "\\.bus\\.")
        set(bus --bus)
    endif()

    set(label tools/probe)
    foreach(folder IN LISTS folders)
        if(script MATCHES "^${folder}/")
            set(label ${folder})
        endif()
    endforeach()
    string(REPLACE "/" "_" name ${label})
    add_dependencies(${name}_checks probe vesk plugins sample_${size})

    # These install the test plug-in, and so run a copy of the programs.
    set(runner "")
    if(label STREQUAL "plugins/testing")
        set(runner ${CMAKE_SOURCE_DIR}/plugins/testing/scripts/in-copy)
    endif()

    add_test(NAME ${script} COMMAND ${runner} $<TARGET_FILE:probe> ${CMAKE_BINARY_DIR}/cities/${size}.jqdat drive ${CMAKE_SOURCE_DIR}/${script}
                                    --out ${CMAKE_BINARY_DIR}/pictures/${script} ${bus})
    set_tests_properties(${script} PROPERTIES LABELS ${label} TIMEOUT 900)
endforeach()
