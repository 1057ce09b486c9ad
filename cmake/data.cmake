# The small world, made anew when its sources or its makers change.
if(TARGET make-data)
    file(GLOB_RECURSE world_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/*)
    add_custom_command(
        OUTPUT ${CMAKE_BINARY_DIR}/data/data.dat
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${CMAKE_BINARY_DIR}/data
        COMMAND make-data ${CMAKE_SOURCE_DIR}/data ${CMAKE_BINARY_DIR}/data
        DEPENDS make-data ${world_sources}
        COMMENT "Making the small world"
        VERBATIM)
    add_custom_target(world ALL DEPENDS ${CMAKE_BINARY_DIR}/data/data.dat)
endif()
