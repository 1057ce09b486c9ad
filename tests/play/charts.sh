#!/usr/bin/env bash
# Map, viewer, editor and screen controls play themselves to their end, and miss nothing.
set -eu
for name in map viewer editor controls; do "$1/play_$name" --run; done
