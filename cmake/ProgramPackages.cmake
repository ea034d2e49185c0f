# The target plugins: all that lie beside the programs.
get_property(folders GLOBAL PROPERTY VESK_FOLDERS)
list(FILTER folders INCLUDE REGEX "^plugins/")
list(REMOVE_ITEM folders plugins/testing)
string(REPLACE "/" "_" plugins "${folders}")
add_custom_target(plugins DEPENDS ${plugins})

# The target programs: all that ./install installs. It also has what Debian's packages bring, and so changes with them.
set(programs vesk vesk_help advertising_help installer runner packagemaker tray service)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/needs.txt
    COMMAND ${CMAKE_SOURCE_DIR}/installer/needs.sh ${CMAKE_BINARY_DIR}
    DEPENDS installer/needs.sh ${programs} ${plugins} platform display spooler /var/lib/dpkg/status
    COMMENT "Looking up the packages of the libraries")
add_custom_target(programs DEPENDS ${programs} ${plugins} ${CMAKE_BINARY_DIR}/needs.txt)

# The target sample_program_update: updates/4/ver3, the sample server a month later, with a newer version of the
# programs. It is apart from sample_updates because it needs the whole program.
set(publish ${CMAKE_SOURCE_DIR}/installer/publish.sh)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/updates/program_made
    COMMAND ${CMAKE_COMMAND} -E rm -rf updates/4
    COMMAND cp -r updates/3 updates/4
    COMMAND ${publish} ${CMAKE_BINARY_DIR} updates/4/ver3 --key ${VESK_PRIVATE_KEY} --publisher bin/publisher.conf
            --suffix .1
    COMMAND ${CMAKE_COMMAND} -E touch updates/program_made
    WORKING_DIRECTORY ${CMAKE_BINARY_DIR}
    DEPENDS programs ${programs} ${plugins} ${CMAKE_BINARY_DIR}/updates/made ${publish}
            installer/Program.xml installer/Plugin.xml resources/Version.txt
    COMMENT "Packing the programs")
add_custom_target(sample_program_update DEPENDS ${CMAKE_BINARY_DIR}/updates/program_made)
add_dependencies(sample_program_update sample_updates)
