#!/usr/bin/env bash
# The network screens' controls play themselves: controls.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
run play_controls --run
ended 0 "The controls"
