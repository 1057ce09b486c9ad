#!/usr/bin/env bash
# The game as a player first sees it: title.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start 640x480

run varkesh-dromery
# Waits until a place of the picture has about this colour: sees WHAT X Y RED GREEN BLUE
sees() {
    eventually has_colour "${@:2}" || fail "Not seen: $1. At $2, $3 is $red, $green, $blue."
}
has_colour() {
    screen_shot "$folder/now.png"
    IFS=, read -r red green blue <<<"$(picture_pixel "$folder/now.png" "$1" "$2")"
    [ $(((red - $3) ** 2 + (green - $4) ** 2 + (blue - $5) ** 2)) -le 1200 ]
}
# Moves the pointer there and clicks at once, as a quick hand does: press X Y
press() {
    xdotool mousemove_relative --sync -- $(($1 - pointer_x)) $(($2 - pointer_y)) click 1
    pointer_x=$1 pointer_y=$2
    frames_pass
}

sees "the title's buttons" 470 116 197 141 57
sees "the pointer" 322 247 255 190 90
press 520 169 # Simulator
sees "the list of missions" 80 96 224 160 60
press 150 129 # Gunnery practice
press 190 380 # Load
sees "the view ahead" 100 323 131 97 41
xdotool key Escape
sees "the mission's menu" 470 116 197 141 57
press 520 198 # Exit
sees "the question" 150 404 197 141 57
press 200 410 # Confirm
sees "the debriefing's last button" 470 279 197 141 57
press 520 227 # Continue
sees "the title's last button" 470 308 197 141 57
press 520 314 # Quit
sees "the question again" 150 404 197 141 57
press 200 410 # Confirm
ended 0 "The title"
