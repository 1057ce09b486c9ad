#!/usr/bin/env bash
# Real keys and a gamepad steer and fire in a real window: flight.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
screen_start

run play_flight
while kill -0 $program 2>/dev/null; do
    xdotool keydown space sleep 0.3 keyup space keydown Right sleep 0.1 keyup Right
done
ended 0 "With the keys"

run play_flight gamepad
ended 0 "With a gamepad"
