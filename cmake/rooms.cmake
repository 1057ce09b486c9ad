# One object library for each room of tools/dev/rooms.txt, its sources found by themselves.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS tools/dev/rooms.txt)
file(STRINGS tools/dev/rooms.txt room_lines REGEX "^[^#]")
set(rooms "")
foreach(line ${room_lines})
    string(REPLACE " " ";" line "${line}")
    list(APPEND rooms ${line})
endforeach()

# The standard headers, compiled once for all.
add_library(std_header OBJECT src/base/std.cpp)
target_precompile_headers(std_header PRIVATE src/base/std.h)
if(QUICK)
    add_library(quick_header OBJECT src/base/std.cpp)
    target_compile_options(quick_header PRIVATE -O0)
    target_precompile_headers(quick_header PRIVATE src/base/std.h)
endif()
if(CMAKE_CXX_COMPILER_ID MATCHES Clang)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()

# The two largest rooms and the tests are compiled eight sources at a time, which spares most of the
# time that headers take. A source whose short names mean something else in its neighbours is alone.
set(CMAKE_UNITY_BUILD_BATCH_SIZE 8)
set(BATCHES ON)
if(QUICK)
    set(BATCHES OFF)
endif()
set_source_files_properties(
    src/game/ai/order/switches.cpp tests/game/ai/plan/simpleplans.cpp
    tests/game/frontend/options.cpp tests/game/hud/orders.cpp tests/game/station/people.cpp
    tests/game/zrnet/link/session.cpp tests/game/zrnet/sync/instep.cpp tests/tools/fleet.cpp
    PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)

set(room_objects "")
foreach(room ${rooms})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS src/${room}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/(shell/program|std)\\.cpp$")
    if(sources)
        string(REPLACE "/" "_" target "${room}")
        add_library(${target} OBJECT ${sources})
        if(QUICK AND room MATCHES "^game/")
            target_compile_options(${target} PRIVATE -O0)
            target_precompile_headers(${target} REUSE_FROM quick_header)
        else()
            target_precompile_headers(${target} REUSE_FROM std_header)
        endif()
        if(room MATCHES "^game/(ai|ship)$")
            set_target_properties(${target} PROPERTIES UNITY_BUILD ${BATCHES})
        endif()
        list(APPEND room_objects $<TARGET_OBJECTS:${target}>)
    endif()
endforeach()
target_link_libraries(platform PUBLIC SDL2::SDL2)

# Everything in one archive: a program takes out of it what it uses.
add_library(game STATIC ${room_objects})
target_link_libraries(game PUBLIC SDL2::SDL2 Threads::Threads ${CMAKE_DL_LIBS})
