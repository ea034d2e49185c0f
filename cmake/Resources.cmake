# vesk_resources(NAME FOLDER)
#
# Makes the library NAME of a folder that is laid out like resources/. The program or shared library that links it has
# these resources, and they are found by its module handle.
function(vesk_resources name folder)
    set(script ${CMAKE_SOURCE_DIR}/cmake/embed.py)
    set(stem ${CMAKE_CURRENT_BINARY_DIR}/${name})
    file(GLOB_RECURSE inputs CONFIGURE_DEPENDS ${folder}/*)
    # The list is an input too, so that a removed file leaves the module.
    file(CONFIGURE OUTPUT ${stem}.txt CONTENT "${inputs}")
    add_custom_command(OUTPUT ${stem}.cpp
        COMMAND python3 -B ${script} ${folder} ${stem}.cpp
        DEPENDS ${script} ${CMAKE_SOURCE_DIR}/cmake/icons.py ${CMAKE_SOURCE_DIR}/resources/files/INI/theme.ini
                ${inputs} ${stem}.txt
        COMMENT "Embedding ${name}")

    add_library(${name} OBJECT ${stem}.cpp)
    _vesk_target(${name} platform "")
    target_link_options(${name} INTERFACE LINKER:--export-dynamic-symbol=vesk_resources)
endfunction()
