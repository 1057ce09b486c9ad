#!/usr/bin/env bash
# The game starts, shows what its first script draws, and ends in order by every way out:
# start.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start
cp -r "$build/data" "$folder/data"
export VARKESH_DATA=$folder/data

# Puts a first script into the game's data.
first_script() {
    printf '%s\n' "$1" >"$folder/main.script"
    "$build/assemble" "$folder/main.script" "$folder/data/scripts/main.int"
}

start() { run varkesh-dromery "$@"; }
# Until then it is only being loaded, which takes long on a busy machine.
hears_signals() { eventually catches_sigterm || fail "It doesn't listen to signals."; }
catches_sigterm() {
    caught=$(ps -o comm=,caught= --ppid "$program" | awk '/^varkesh/ { print $2 }')
    ((0x${caught:-0} >> 14 & 1))
}
shows_window() { eventually is_blue || fail "The script's window isn't on the screen: $colour"; }
is_blue() {
    screen_shot "$folder/shot.png"
    colour=$(picture_pixel "$folder/shot.png" 300 300)
    [ "${colour##*,}" -gt 100 ]
}

window='createwindow("menu", 0, 0, 640, 480)
select("menu")
fillwin(0.0, 0.0, 1.0)
refresh()
fadein(100)'

first_script "$window
waitforkey()
quitgame()"
start
shows_window
xdotool key space
ended 0 "A script that quits"
grep -q 'joystick = -1' "$folder"/user/*/options.cfg || fail "The end was cut short."

first_script "$window
wait 600000"
start
shows_window
if "$build/varkesh-dromery" >"$folder/second" 2>&1; then fail "A second copy was not refused."; fi
[ -s "$folder/second" ] || fail "A second copy ended without a word."
kill $program # as closing the window does
ended 0 "A closed window"

start
shows_window
kill -HUP $program
ended 0 "A closed terminal"

start -h
ended 0 "The help text"
grep -q '^Valid switches:' "$folder/said" || fail "There is no help text."
start -x
ended 0 "An unknown switch"
start -c
ended 1 "A switch without its argument"

start
hears_signals
kill $program
ended 0 "Closed while it starts"

rm "$folder/data/scripts/main.int"
start
ended 1 "No first script"
grep -q "main.int: missing or damaged in $folder/data" "$folder/said" || fail "Nobody names the script."

sed -i 's/^version.*/version = 0.9/' "$folder/data/qel.cfg"
start
ended 1 "Another version's configuration"
grep -q 'qel.cfg' "$folder/said" || fail "Nobody says what is wrong with the configuration."

rm -r "$folder"/data/*
start
ended 1 "No data"
grep -q "data.dat: missing or damaged in $folder/data" "$folder/said" || fail "Nobody names the archive."

DISPLAY='' WAYLAND_DISPLAY='' "$build/varkesh-dromery" >"$folder/said" 2>&1 && fail "It ran without a display."
grep -q 'no display' "$folder/said" && ! grep -q Windows "$folder/said" || fail "Without a display: $(cat "$folder/said")"
