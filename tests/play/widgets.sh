#!/usr/bin/env bash
# A player at play_widgets: widgets.sh BUILD_FOLDER [PICTURE_FOLDER]
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start
run play_widgets
heard ready

click 100 76
xdotool key --delay 60 End space i i Return
click 250 222 # the list's lower arrow
click 60 146
heard "selected Brack"
xdotool key --delay 60 o r
heard "chosen Orrowen"

move 345 80
xdotool mousedown 1 sleep 0.2
move 485 80
xdotool sleep 0.2 mouseup 1
heard "level 0.700000"
[ -z "${2:-}" ] || { sleep 1.5 && screen_shot "$2/widgets.png"; }

xdotool key Escape
heard "name Dromery ii"
ended 0 "Esc"
