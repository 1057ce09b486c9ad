#!/usr/bin/env bash
# A player at play_windows: windows.sh BUILD_FOLDER [PICTURE_FOLDER]
# With a second folder, pictures of all that opened are left there.
set -eu
build=$(realpath "$1")
pictures=${2:-}
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user VARKESH_DATA=${VARKESH_DATA:-$build/data}
export ASAN_OPTIONS=detect_leaks=0 # the display's driver leaves some memory behind

"$build/play_windows" >"$folder/heard" 2>"$folder/errors" &
program=$!
heard() {
    for _ in $(seq 100); do
        grep -qxF -- "$1" "$folder/heard" && return
        sleep 0.05
    done
    echo "Not heard: $1. This was:"
    cat "$folder/heard"
    exit 1
}
pointer_x=320 pointer_y=240
move() {
    xdotool mousemove_relative --sync -- $(($1 - pointer_x)) $(($2 - pointer_y))
    pointer_x=$1 pointer_y=$2
    sleep 0.1
}
click() {
    move "$1" "$2"
    xdotool mousedown 1 sleep 0.05 mouseup 1 sleep 0.1
}
picture() {
    sleep 0.15
    [ -z "$pictures" ] || screen_shot "$pictures/$1.png"
}

heard ready
picture panel
click 75 90 # Name
picture name
xdotool key BackSpace k i r k 1 Return
heard "name kirk1"
click 155 90 # Number
xdotool key BackSpace 9 9 Return
picture number
xdotool key Escape BackSpace 7 Return
heard "number 7"
click 75 120 # Ships
move 240 112 # its title drags it, for longer than a press takes to repeat
xdotool mousedown 1 sleep 0.4
move 340 212
xdotool mouseup 1 sleep 0.1
xdotool key Down Down Down
picture ships
xdotool key Return
heard "ship Dauntless"
click 155 120 # Orders
move 215 130
picture orders
click 215 138
heard "order Hold position"
click 60 54 # the menu "Fleet"
picture menu
click 60 108
heard "event 2"
click 75 190 # Shields
heard "down 3006"
click 175 190 # Red alert
heard "down 3007"
click 75 150 # Notice
picture notice
click 155 150 # End
picture end
xdotool key y
wait $program
heard end
