#!/usr/bin/env bash
# A new player gets a larger display where it fits, and keeps his own: firststart.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
settings=$VARKESH_USER/settings.txt
first_start() { run first-start; ended 0 "The first start"; }

screen_start 1024x768
first_start
[ ! -e "$settings" ] || fail "A desktop without room has got: $(cat "$settings")"
kill "$screen_process"

screen_start 1920x1080
first_start
[ "$(cat "$settings")" = $'xRes = 1024\nyRes = 768' ] || fail "A large desktop has got something else."

echo 'fullScreen = 1' >"$settings"
first_start
[ "$(cat "$settings")" = 'fullScreen = 1' ] || fail "The player's settings were changed."
