#!/usr/bin/env bash
# The game as a player first sees it: title.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start 640x480

run varkesh-dromery
# Waits until a place of the picture has about this colour: sees WHAT X Y RED GREEN BLUE
sees() {
    for _ in $(seq 60); do
        screen_shot "$folder/now.png"
        IFS=, read -r red green blue <<<"$(picture_pixel "$folder/now.png" "$2" "$3")"
        local away=$(((red - $4) ** 2 + (green - $5) ** 2 + (blue - $6) ** 2))
        [ $away -gt 1200 ] || return 0
        sleep 0.2
    done
    fail "Not seen: $1. At $2, $3 is $red, $green, $blue."
}

sees "the title's buttons" 470 116 197 141 57
sees "the pointer" 322 247 255 190 90
click 560 140 # The six peoples
sees "the Varkesh, in amber" 50 53 255 181 71
click 560 111 # Next
sees "the Allumbrine, in cyan" 50 53 120 220 250
xdotool key space # Next
sees "the Nolvari, in green" 50 53 90 214 106
xdotool key Escape # Back
sees "the title again" 60 52 224 160 60
click 560 111 # Practice
sees "the Nolvari's display" 470 116 0 0 0
xdotool key Escape
sees "the title after the flight" 60 52 224 160 60
click 560 198 # Quit
ended 0 "The title"
