#!/usr/bin/env bash
# Windows, regions and buttons of a script answer the mouse: screens.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start 640x480

scenes=$(dirname "$0")/../../data/scenes
cp -r "$build/data" "$folder/data"
"$build/assemble" "$scenes/screens.script" "$folder/data/scripts/main.int"
export VARKESH_DATA=$folder/data

field() { # how red the field is in its middle
    screen_shot "$folder/shot.png"
    picture_pixel "$folder/shot.png" 200 330 | cut -d, -f1
}
field_is() { [ "$(field)" "$1" "$2" ]; }
wait_for_field() { eventually field_is "$1" "$2" || fail "$3"; } # -gt|-lt RED WHAT

run varkesh-dromery
eventually field_is -gt 15 || fail "It does not fade in."
move 500 400
wait_for_field -lt 60 "The field is lit without the pointer."
move 280 300
wait_for_field -gt 70 "The field doesn't hear the pointer."
move 500 400
wait_for_field -lt 60 "The field stays lit."
click 280 300
move 500 400
click 380 416
ended 0 "Done"
