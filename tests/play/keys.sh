#!/usr/bin/env bash
# Real key and mouse events reach the game as they should: keys.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start 1280x768 # wider than the picture

run play_keys 2
heard ready
types_z() { xdotool key y && said "key 122 z"; } # German
eventually types_z || fail "The window doesn't get the keyboard."
xdotool key shift+a 67 Up # F1 by its place: on some systems xdotool finds its name beside Alt only
heard "key 65 A"
heard "key 315 0x13B"
heard "key 328 0x148"
xdotool mousemove_relative 50 30 click 1
heard "mouse 370,270 buttons 0x1"
heard "mouse 370,270 buttons 0x10"
xdotool click 3
heard "mouse 370,270 buttons 0x2"

read -r x y _ < <(xdotool getmouselocation | tr -c '0-9\n' ' ')

# The pointer may leave the window.
xdotool mousemove 5 7
[[ "$(xdotool getmouselocation)" == "x:5 y:7 "* ]] || fail "The window holds the pointer."

# A button that comes up elsewhere, while others have the focus, is ready for the next click.
game=$(xdotool getwindowfocus)
desktop=$(xdotool getmouselocation --shell | sed -n 's/^WINDOW=//p')
xdotool mousemove $((x + 10)) $((y + 10)) mousedown 1
heard "mouse 380,280 buttons 0x1"
xdotool windowfocus "$desktop"
heard "active 0"
xdotool mousemove 5 7 mouseup 1 windowfocus "$game"
heard "active 1"
xdotool mousedown 1 sleep 0.1 mouseup 1 # on the desktop, which takes no focus
xdotool mousemove $((x + 30)) $((y + 30)) click 1
heard "mouse 400,300 buttons 0x1"
heard "mouse 400,300 buttons 0x10"

if "$build/play_keys" 2>/dev/null; then fail "A second copy was not refused."; fi

# Alt+Enter is the window's, also while the game waits for keys.
xdotool key alt+Return
fills_display() { # the left edge of the grey window, at the display's size
    screen_shot "$folder/full.png"
    [ "$(picture_pixel "$folder/full.png" 328 400)" != 0,0,0 ]
}
eventually fills_display || fail "The picture does not fill the display."
eventually grep -qsx 'fullScreen = 1' "$VARKESH_USER/settings.txt" ||
    fail "The next start won't fill it."
xdotool mousemove 608 480 click 1 # beside the picture are 128 black columns
heard "mouse 300,300 buttons 0x1"
xdotool key alt+Return
xdotool key b
heard "key 98 b"
if grep -q "key 13" "$folder/said"; then fail "Alt+Enter reached the game."; fi

kill $program
ended 0 "A closed window"
heard closed

# On a French keyboard W lies where others have Z, and digits need Shift.
setxkbmap fr
run play_keys
heard ready
types_w() { xdotool key w && said "key 119 w"; }
eventually types_w || fail "W isn't where the French have it."
xdotool key ampersand Escape
heard "key 49 1"
heard escaped
ended 0 "The French keyboard"
