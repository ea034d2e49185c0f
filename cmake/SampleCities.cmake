# The targets sample_town, sample_city and sample_metropolis: cities/SIZE.jqdat, and in cities/SIZE/ its rows as text, its
# networks and some layers. The plug-in that shows networks gets them too.
set(networks ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/Plugins/LumoLan)
foreach(size town city metropolis)
    set(stem ${CMAKE_BINARY_DIR}/cities/${size})
    add_custom_command(OUTPUT ${stem}.jqdat
        COMMAND ${CMAKE_COMMAND} -E make_directory ${stem}
        COMMAND samplecity ${stem}.jqdat --size ${size} --dump ${stem} --networks ${stem} --layers ${stem}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${networks}
        COMMAND ${CMAKE_COMMAND} -E copy ${stem}/${size}.jql ${networks}
        DEPENDS samplecity
        COMMENT "Making the sample ${size}")
    add_custom_target(sample_${size} DEPENDS ${stem}.jqdat)
endforeach()
