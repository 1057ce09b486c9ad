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
wait_for_field() { # wait_for_field -gt|-lt RED WHAT
    for _ in $(seq 60); do
        [ "$(field)" "$1" "$2" ] && return
        sleep 0.1
    done
    fail "$3"
}

run varkesh-dromery
for _ in $(seq 100); do
    screen_shot "$folder/shot.png"
    [ "$(picture_pixel "$folder/shot.png" 200 330)" != 0,0,0 ] && break
    sleep 0.1
done
sleep 0.5 # until it has faded in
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
