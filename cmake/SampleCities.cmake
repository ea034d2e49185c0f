# The targets sample_town, sample_city and sample_metropolis: cities/SIZE.jqdat, its rows as text in cities/SIZE/.
foreach(size town city metropolis)
    set(stem ${CMAKE_BINARY_DIR}/cities/${size})
    add_custom_command(OUTPUT ${stem}.jqdat
        COMMAND ${CMAKE_COMMAND} -E make_directory ${stem}
        COMMAND samplecity ${stem}.jqdat --size ${size} --dump ${stem}
        DEPENDS samplecity
        COMMENT "Making the sample ${size}")
    add_custom_target(sample_${size} DEPENDS ${stem}.jqdat)
endforeach()
