# The small world, group by group: each is made anew when its sources or its maker change.
set(world_folder ${CMAKE_BINARY_DIR}/data)
add_library(group_main OBJECT tools/art/groupmain.cpp)

function(add_group name program)
    set(work ${CMAKE_BINARY_DIR}/groups/${name})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/${name}/*)
    # A source that is taken away changes this list.
    file(CONFIGURE OUTPUT ${work}/sources CONTENT "${sources}")
    target_sources(${program} PRIVATE $<TARGET_OBJECTS:group_main>)
    # The maker is linked again whenever a library changes. Only a different one has work to do.
    add_custom_command(
        OUTPUT ${work}/maker
        COMMAND ${CMAKE_COMMAND} -E copy_if_different $<TARGET_FILE:${program}> ${work}/maker
        DEPENDS ${program}
        VERBATIM)
    add_custom_command(
        OUTPUT ${work}/open
        BYPRODUCTS ${work}/sum
        COMMAND ${work}/maker ${CMAKE_SOURCE_DIR}/data/${name} ${world_folder} ${work}
        DEPENDS ${work}/maker ${work}/sources ${sources}
        COMMENT "Making the small world: ${name}"
        VERBATIM)
    add_custom_target(world-${name} DEPENDS ${work}/open)
    set(groups ${groups} ${name} PARENT_SCOPE)
endfunction()

add_group(scripts make-scripts)
file(GLOB group_sources CONFIGURE_DEPENDS tools/art/groups/*.cpp)
foreach(source ${group_sources})
    get_filename_component(name ${source} NAME_WE)
    add_executable(make-${name} ${source})
    target_compile_options(make-${name} PRIVATE -O2 -fno-sanitize=all)
    target_link_libraries(make-${name} painters)
    add_group(${name} make-${name})
endforeach()

list(TRANSFORM groups PREPEND world- OUTPUT_VARIABLE group_targets)
list(TRANSFORM groups PREPEND ${CMAKE_BINARY_DIR}/groups/)
list(TRANSFORM groups APPEND /sum OUTPUT_VARIABLE group_sums)
list(TRANSFORM groups APPEND /packed OUTPUT_VARIABLE group_folders)
add_custom_command(
    OUTPUT ${world_folder}/data.dat
    COMMAND pack-world ${world_folder}/data.dat ${group_folders}
    DEPENDS pack-world ${group_sums}
    COMMENT "Packing the small world"
    VERBATIM)
add_custom_target(world-archive DEPENDS ${world_folder}/data.dat)
add_dependencies(world-archive ${group_targets})

# The ships' attack points take long, so only a change of the ships or of the scan makes them anew.
set(survey ${CMAKE_BINARY_DIR}/groups/survey)
add_custom_command(
    OUTPUT ${survey}-made
    COMMAND ${CMAKE_COMMAND} -E env --unset=VARKESH_DATA $<TARGET_FILE:scene> --survey ${world_folder}
    COMMAND ${CMAKE_COMMAND} -E touch ${survey}-made
    DEPENDS ${CMAKE_BINARY_DIR}/groups/fleet/open ${CMAKE_BINARY_DIR}/groups/bodies/open
            src/game/weapon/attackinfo.cpp src/game/weapon/attackfile.cpp
    COMMENT "Finding the ships' attack points"
    VERBATIM)
add_custom_command(
    OUTPUT ${survey}-dated
    COMMAND ${CMAKE_COMMAND} -DDATA=${world_folder} -DSTAMP=${survey}-dated
            -P ${CMAKE_SOURCE_DIR}/cmake/touchsurvey.cmake
    DEPENDS ${survey}-made ${world_folder}/data.dat
    VERBATIM)
add_custom_target(world ALL DEPENDS ${survey}-dated)
add_dependencies(world world-archive scene)
