#!/usr/bin/env bash
# The game opens its title screen, its buttons work, and each way out is in order:
# title.sh BUILD_FOLDER
set -eu
build=$(realpath "$1")
cd "$(dirname "$0")/../.."
. tests/play/screen.sh
screen_start

folder=$(mktemp -d)
trap 'kill $screen_process 2>/dev/null || true; rm -rf "$folder"' EXIT
export VARKESH_USER=$folder/user VARKESH_DATA=$build/data

start() {
    timeout --kill-after=5 40 "$build/varkesh-dromery" >"$folder/said" 2>&1 &
    game=$!
}
ended_with() {
    local code=0
    wait $game || code=$?
    [ "$code" = "$1" ] && return
    echo "The game ended with $code, not $1:"
    tail -n 40 "$folder/said"
    exit 1
}
# Waits until this part of the game's picture is bright.
shows() {
    local light
    for _ in $(seq 60); do
        screen_shot "$folder/shot.png"
        light=$(convert "$folder/shot.png" -crop "$3x$4+$((192 + $1))+$((144 + $2))" \
            -colorspace Gray -format '%[fx:int(100*mean)]' info:)
        [ "$light" -ge 15 ] && return
        sleep 0.2
    done
    echo "At $1,$2 the picture is dark: $light %."
    exit 1
}
title="24 8 220 30"

start
shows $title
screen_click 520 170
ended_with 0

start
shows $title
kill $game # as closing the window does
ended_with 0

mkdir "$folder/data"
VARKESH_DATA=$folder/data start
ended_with 1
