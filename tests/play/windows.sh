#!/usr/bin/env bash
# A player at play_windows: windows.sh BUILD_FOLDER [PICTURE_FOLDER]
# With a second folder, pictures of all that opened are left there.
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
pictures=${2:-}
screen_start
setxkbmap fr # text fields take what he types, with Shift for digits

run play_windows
picture() {
    [ -z "$pictures" ] || { sleep 0.15 && screen_shot "$pictures/$1.png"; }
}

# Keys that come before a box is open are not its own.
opened() { heard "open $1"; }

heard ready
picture panel
click 75 90 # Name
opened 3000
picture name
xdotool key BackSpace k i r k 1 Return
heard "name kirk1"
click 155 90 # Number
opened 3001
xdotool key BackSpace 9 9 Return
picture number
xdotool key Escape BackSpace 7 Return
heard "number 7"
click 75 120 # Ships
opened 3002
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
opened 3005
picture end
xdotool key y
ended 0 "The end"
heard end
