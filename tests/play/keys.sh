#!/usr/bin/env bash
# Real key and mouse events reach the game as they should: keys.sh BUILD_FOLDER
set -eu
build=$(realpath "$1")
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user
export ASAN_OPTIONS=detect_leaks=0 # the display's driver leaves some memory behind

"$build/play_keys" 2 >"$folder/heard" &
program=$!
# Waits for a line; the lines before it stay.
heard() {
    for _ in $(seq 100); do
        grep -qxF -- "$1" "$folder/heard" && return
        sleep 0.05
    done
    echo "Not heard: $1. This was:"
    cat "$folder/heard"
    exit 1
}

heard ready
xdotool key y shift+a F1 Up
heard "key 122 z" # German
heard "key 65 A"
heard "key 315 0x13B"
heard "key 328 0x148"
xdotool mousemove_relative 50 30 click 1
heard "mouse 370,270 buttons 0x1"
heard "mouse 370,270 buttons 0x10"

if "$build/play_keys" 2>/dev/null; then
    echo "A second copy was not refused."
    exit 1
fi

# Alt+Enter is the window's, also while the game waits for keys.
xdotool key alt+Return
for _ in $(seq 100); do # the left edge of the grey window, at the display's size
    screen_shot "$folder/full.png"
    grey=$(picture_pixel "$folder/full.png" 200 400)
    [ "$grey" = 0,0,0 ] || break
    sleep 0.05
done
if [ "$grey" = 0,0,0 ]; then
    echo "The picture does not fill the display."
    exit 1
fi
xdotool key alt+Return
xdotool key b
heard "key 98 b"
if grep -q "key 13" "$folder/heard"; then
    echo "Alt+Enter reached the game."
    exit 1
fi

kill $program
wait $program
heard closed
