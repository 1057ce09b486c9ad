#!/usr/bin/env bash
# The map, the viewer and the editor play themselves to their end, and miss nothing.
set -eu
for name in map viewer editor; do "$1/play_$name" --run; done
