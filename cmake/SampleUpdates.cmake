# The target sample_updates: updates/1/ver3 to updates/3/ver3, an update server's tree in three successive months.
set(sample ${CMAKE_SOURCE_DIR}/tools/packagemaker/sample)
file(GLOB sample_files CONFIGURE_DEPENDS ${sample}/*)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/updates/made
    COMMAND bash ${sample}/make_trees.sh ${CMAKE_RUNTIME_OUTPUT_DIRECTORY} ${VESK_PRIVATE_KEY} ${CMAKE_BINARY_DIR}/updates
    COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/updates/made
    DEPENDS samplecity packagemaker ${sample_files} ${VESK_PRIVATE_KEY}
    COMMENT "Making the sample packages")
add_custom_target(sample_updates DEPENDS ${CMAKE_BINARY_DIR}/updates/made)
