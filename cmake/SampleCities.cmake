# The targets sample_town, sample_city and sample_metropolis: cities/SIZE.jqdat, and in cities/SIZE/ its rows as text, its
# networks and some layers. The plug-in that shows networks gets them too. sample_real_names is a town alone.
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

set(town ${CMAKE_BINARY_DIR}/cities/real_names.jqdat)
add_custom_command(OUTPUT ${town}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/cities
    COMMAND samplecity ${town} --size town --real-names
    DEPENDS samplecity
    COMMENT "Making the sample town with real names")
add_custom_target(sample_real_names DEPENDS ${town})
