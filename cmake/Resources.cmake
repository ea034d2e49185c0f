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

    _vesk_texts(${name} ${folder})
    add_library(${name} OBJECT ${stem}.cpp)
    _vesk_target(${name} platform "")
    target_link_options(${name} INTERFACE LINKER:--export-dynamic-symbol=vesk_resources)
endfunction()

# The target NAME_texts makes a header of each FOLDER/strings/*.txt.
function(_vesk_texts name folder)
    file(GLOB inputs CONFIGURE_DEPENDS ${folder}/strings/*.txt)
    if(NOT inputs)
        return()
    endif()
    set(script ${CMAKE_SOURCE_DIR}/cmake/texts.py)
    set(output ${CMAKE_BINARY_DIR}/texts/${name})
    list(TRANSFORM inputs REPLACE ".*/(.*)\\.txt$" "${output}/\\1.h" OUTPUT_VARIABLE headers)
    add_custom_command(OUTPUT ${headers}
        COMMAND python3 -B ${script} ${output} ${inputs}
        DEPENDS ${script} ${inputs}
        COMMENT "Naming the texts of ${name}")
    add_custom_target(${name}_texts DEPENDS ${headers})
endfunction()

# Lets a target include the headers of NAME's texts, as "strings/FrameText.h".
function(_vesk_show_texts name target)
    if(TARGET ${name}_texts)
        file(CREATE_LINK ${CMAKE_BINARY_DIR}/texts/${name} ${CMAKE_BINARY_DIR}/include/${target}/strings SYMBOLIC)
        add_dependencies(${target} ${name}_texts)
    endif()
endfunction()
