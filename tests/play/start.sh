#!/usr/bin/env bash
# The game starts, shows what its first script draws, and ends in order by every way out:
# start.sh BUILD_FOLDER
set -eu
build=$(realpath "$1")
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user VARKESH_DATA=$folder/data
export LSAN_OPTIONS=exitcode=0 # the display's own libraries leave some memory behind
cp -r "$build/data" "$folder/data"
mkdir -p "$folder/data/scripts"

fail() {
    echo "$1"
    cat "$folder/said"
    exit 1
}

# Puts a first script into the game's data.
first_script() {
    printf '%s\n' "$1" >"$folder/main.script"
    "$build/assemble" "$folder/main.script" "$folder/data/scripts/main.int"
}

# Waits for the game's end: ended CODE WHAT. No sanitizer may have found anything in the game.
ended() {
    local code=0
    wait "$game" || code=$?
    [ $code = "$1" ] || fail "$2: exit code $code, not $1."
    if grep -qE 'runtime error|ERROR: AddressSanitizer|^ +#[0-9]+ .* \.\./src/' "$folder/said"; then
        fail "$2: a sanitizer's message."
    fi
}

start() {
    timeout -k 5 30 "$build/varkesh-dromery" "$@" >"$folder/said" 2>&1 &
    game=$!
}

first_script 'createwindow("menu", 0, 0, 640, 480)
select("menu")
fillwin(0.0, 0.0, 1.0)
refresh()
fadein(100)
wait 1500
quitgame()'
start
for _ in $(seq 60); do # a busy machine starts late
    screen_shot "$folder/shot.png"
    colour=$(picture_pixel "$folder/shot.png" 300 300)
    blue=${colour##*,}
    [ "$blue" -le 100 ] || break
    sleep 0.1
done
ended 0 "A script that quits"
[ "$blue" -gt 100 ] || fail "The script's window isn't on the screen: $colour"
grep -q 'joystick = -1' "$folder"/user/*/options.cfg || fail "The end was cut short."

first_script 'wait 60000'
start
sleep 1
if "$build/varkesh-dromery" >"$folder/second" 2>&1; then fail "A second copy was not refused."; fi
[ -s "$folder/second" ] || fail "A second copy ended without a word."
kill $game # as closing the window does
ended 0 "A closed window"

start -h
ended 0 "The help text"
grep -q '^Valid switches:' "$folder/said" || fail "There is no help text."
start -x
ended 0 "An unknown switch"
start -c
ended 1 "A switch without its argument"

rm "$folder/data/qel.cfg"
start
ended 1 "No configuration"
grep -q 'qel.cfg' "$folder/said" || fail "Nobody says that the configuration is missing."

# With a display there would be a box that waits for the player.
rm -r "$folder/data"
unset DISPLAY
export SDL_VIDEODRIVER=dummy
start
ended 1 "No data"
