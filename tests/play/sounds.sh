#!/usr/bin/env bash
# The game's own sounds as a player hears them: sounds.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"

"$build/play_sounds" --record "$folder/heard.wav" >"$folder/said"
# Second, louder on the left or right by so many decibels or more, and at least so loud.
expect() {
    awk -v second="$1" -v left="$2" -v right="$3" -v least="$4" '
        $1 == second && $2 - $3 >= left && $3 - $2 >= right && $2 + $3 >= 2 * least { found = 1 }
        END { exit !found }' "$folder/said" && return
    fail "Second $1 sounds wrong:"
}
expect 1 5 -99 -50   # an engine comes from the left
expect 3 0 -99 -42   # is louder as it passes
expect 6 -99 5 -50   # and goes to the right
expect 7 0 -99 -35   # an explosion on the left
[ -e "$build/data/voice/cwarpfix.acm" ] || exit 0 # made without a speech synthesiser
expect 9 -0.1 -0.1 -26 # a voice in the middle
expect 11 -0.1 -0.1 -26 # and the one that interrupted it
