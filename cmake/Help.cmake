# vesk_help(NAME FOLDER [PAGE]): the target NAME_help, which packs the folder's pages into NAME.chm beside the programs.
# PAGE, or else index.html, is shown first.
function(vesk_help name folder)
    set(file ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.chm)
    set(list ${CMAKE_CURRENT_BINARY_DIR}/${name}_help.txt)
    file(GLOB_RECURSE pages CONFIGURE_DEPENDS ${folder}/*)
    # The list is an input too, so that a removed page leaves the file.
    file(CONFIGURE OUTPUT ${list} CONTENT "${pages}")
    add_custom_command(OUTPUT ${file}
        COMMAND makehelp ${folder} ${file} ${ARGN}
        DEPENDS makehelp ${pages} ${list}
        COMMENT "Packing ${name}.chm")
    add_custom_target(${name}_help DEPENDS ${file})
endfunction()
