#!/usr/bin/env bash
# The first script draws and ends the game, a second copy is refused, and some switches want no
# game at all: start.sh BUILD_FOLDER
set -eu
build=$(realpath "$1")
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start 640x480

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user VARKESH_DATA=$folder/data
cp -r "$build/data" "$folder/data"

fail() {
    echo "$1"
    tail -n 40 "$folder/said"
    exit 1
}
start() {
    timeout --kill-after=5 60 "$build/varkesh-dromery" "$@" >"$folder/said" 2>&1 &
    game=$!
}
ended_well() {
    local code=0
    wait $game || code=$?
    [ $code = 0 ] || fail "$1: the game ended with $code."
}

cat >"$folder/main.script" <<'END'
createwindow("menu", 0, 0, 640, 480)
select("menu")
fillwin(0.0, 0.0, 1.0)
refresh()
fadein(100)
wait 2000
quitgame()
END
"$build/assemble" "$folder/main.script" "$folder/data/scripts/main.int"
start
for _ in $(seq 50); do
    screen_shot "$folder/shot.png"
    colour=$(picture_pixel "$folder/shot.png" 300 300)
    [ "${colour##*,}" -lt 100 ] || break
    sleep 0.05
done
[ "${colour##*,}" -ge 100 ] || fail "The script's window isn't on the screen: $colour"
if "$build/varkesh-dromery" >"$folder/second" 2>&1; then fail "A second copy was not refused."; fi
[ -s "$folder/second" ] || fail "A second copy ended without a word."
ended_well "A script that quits"
grep -q 'joystick = -1' "$folder"/user/*/options.cfg || fail "The end was cut short."

start -h
ended_well "The help text"
grep -q '^Valid switches:' "$folder/said" || fail "There is no help text."
start -x
ended_well "An unknown switch"
