# The small world, made anew when its sources or its makers change.
file(GLOB_RECURSE world_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/*)
# make-data is linked again whenever the game changes. It comes out the same, and only a
# different one has work to do.
set(world_maker ${CMAKE_BINARY_DIR}/world-maker)
add_custom_command(
    OUTPUT ${world_maker}
    COMMAND ${CMAKE_COMMAND} -E copy_if_different $<TARGET_FILE:make-data> ${world_maker}
    DEPENDS make-data
    VERBATIM)
add_custom_command(
    OUTPUT ${CMAKE_BINARY_DIR}/data/data.dat
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${CMAKE_BINARY_DIR}/data
    COMMAND ${world_maker} ${CMAKE_SOURCE_DIR}/data ${CMAKE_BINARY_DIR}/data
    DEPENDS ${world_maker} ${world_sources}
    COMMENT "Making the small world"
    VERBATIM)
add_custom_target(world ALL DEPENDS ${CMAKE_BINARY_DIR}/data/data.dat)
