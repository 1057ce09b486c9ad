#!/usr/bin/env bash
# The game ends in order by each way out, and leaves no memory behind: endings.sh BUILD_FOLDER
set -eu
build=$(realpath "$1")
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start 640x480

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user VARKESH_DATA=$build/data

start() {
    timeout --kill-after=5 60 "$build/varkesh-dromery" >"$folder/said" 2>&1 &
    game=$!
}
ended_with() {
    local code=0
    wait $game || code=$?
    [ "$code" = "$1" ] && return
    echo "$2: the game ended with $code, not $1:"
    tail -n 40 "$folder/said"
    exit 1
}
# Waits until the title's picture is there.
sees_title() {
    local light=0
    for _ in $(seq 100); do
        screen_shot "$folder/shot.png"
        light=$(convert "$folder/shot.png" -crop 220x30+24+8 -colorspace Gray \
            -format '%[fx:int(100*mean)]' info:)
        [ "$light" -lt 15 ] || return 0
        sleep 0.2
    done
    echo "There is no title."
    exit 1
}

start
sees_title
kill $game # as closing the window does
ended_with 0 "Closed"

start
sleep 0.3
kill $game
ended_with 0 "Closed while it starts"

mkdir "$folder/data"
export VARKESH_DATA=$folder/data
start
ended_with 1 "Without data"

cp -r "$build/data/." "$folder/data"
sed -i 's/^version.*/version = 0.9/' "$folder/data/qel.cfg"
start
ended_with 1 "With another version's settings"
grep -qi "version" "$folder/said" || { echo "It doesn't tell why."; exit 1; }
