# One object library for each room of tools/rooms.txt, its sources found by themselves.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS tools/rooms.txt)
file(STRINGS tools/rooms.txt room_lines REGEX "^[^#]")
set(rooms "")
foreach(line ${room_lines})
    string(REPLACE " " ";" line "${line}")
    list(APPEND rooms ${line})
endforeach()

# The standard headers, compiled once for all.
add_library(std_header OBJECT src/base/std.cpp)
target_precompile_headers(std_header PRIVATE src/base/std.h)
if(CMAKE_CXX_COMPILER_ID MATCHES Clang)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()

set(room_objects "")
foreach(room ${rooms})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS src/${room}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/(shell/program|std)\\.cpp$")
    if(sources)
        string(REPLACE "/" "_" target "${room}")
        add_library(${target} OBJECT ${sources})
        target_precompile_headers(${target} REUSE_FROM std_header)
        list(APPEND room_objects $<TARGET_OBJECTS:${target}>)
    endif()
endforeach()
target_link_libraries(platform PUBLIC SDL2::SDL2)

# Everything in one archive: a program takes out of it what it uses.
add_library(game STATIC ${room_objects})
target_link_libraries(game PUBLIC SDL2::SDL2 Threads::Threads ${CMAKE_DL_LIBS})
