#!/usr/bin/env bash
# The game's own view shows ships with a window over them, on any display: space.sh BUILD_FOLDER
set -eu
. "$(dirname "$0")/screen.sh"
use_build "$1"
cd "$folder"
mkdir user

# Light of a part of the picture, in parts of 640 x 480: light X Y WIDTH HEIGHT
light() {
    convert look-space-0.5.png -resize 640x480! -crop "$3x$4+$1+$2" -colorspace Gray \
        -format '%[fx:int(1000*mean)]' info:
}
for size in "640 480" "1024 768"; do
    read -r width height <<<"$size"
    printf 'xRes = %s\nyRes = %s\n' "$width" "$height" >user/settings.txt
    run play_space --shot 0.5
    ended 0 "$size"
    [ "$(identify -format '%w %h' look-space-0.5.png)" = "$size" ]
    ships=$(light 0 160 640 160) space=$(light 0 330 640 80) window=$(light 30 430 210 18)
    [ "$ships" -gt 10 ] && [ "$space" -lt 5 ] && [ "$window" -gt 100 ] ||
        fail "$size: ships $ships, empty space $space, window $window"
done
