# A virtual screen for one program, and what a player does in front of it. To be sourced by bash.

# Tries a command until it succeeds, for as long as a busy machine may need: eventually COMMAND...
eventually() {
    local end=$((SECONDS + 60))
    until "$@"; do
        [ $SECONDS -lt $end ] || return 1
        sleep 0.05
    done
}

# Starts a screen of its own (1024x768, 24 bits) and points DISPLAY to it until the script ends.
# It isn't reset between two programs: the second one might find it gone.
screen_start() {
    local size=${1:-1024x768}
    local told
    told=$(mktemp)
    Xvfb -displayfd 3 -screen 0 "${size}x24" -nolisten tcp -noreset 3>"$told" 2>/dev/null &
    screen_process=$!
    trap clean_up EXIT
    eventually [ -s "$told" ]
    DISPLAY=:$(cat "$told")
    rm -f "$told"
    export DISPLAY
    unset WAYLAND_DISPLAY
    export VARKESH_NO_BOXES=1 # nobody would press their button
    export SDL_AUDIODRIVER=${SDL_AUDIODRIVER:-dummy}
    local here
    here=$(dirname "${BASH_SOURCE[0]}")
    export LSAN_OPTIONS="suppressions=$(realpath "$here")/leaks.txt:print_suppressions=0"
}

# Writes what the screen shows: screen_shot FILE.png
screen_shot() { import -window root "$1"; }

# The colour at a place of a picture as "r,g,b": picture_pixel FILE.png X Y
picture_pixel() {
    # In Turkish, "info:" would be the name of a file.
    LC_ALL=C convert "$1" -depth 8 -format "%[fx:int(255*p{$2,$3}.r+.5)],%[fx:int(255*p{$2,$3}.g+.5)],%[fx:int(255*p{$2,$3}.b+.5)]" info:
}

clean_up() {
    [ -z "${screen_process:-}" ] || kill "$screen_process" 2>/dev/null || true
    [ -z "${folder:-}" ] || rm -rf "$folder"
}

# Sets `build`, and `folder` to a new one, which holds the player's files and goes when the script
# ends: use_build BUILD_FOLDER
use_build() {
    build=$(realpath "$1")
    folder=$(mktemp -d)
    trap clean_up EXIT
    export VARKESH_USER=$folder/user VARKESH_DATA=${VARKESH_DATA:-$build/data}
    export VARKESH_ADDRESS=127.0.0.1 # nothing leaves this machine
}

# Starts a program of the build folder beside the script: run PROGRAM ARGUMENTS...
run() {
    : >"$folder/said" # or the last program's lines would be heard until this one begins
    timeout --kill-after=60 300 "$build/$1" "${@:2}" >"$folder/said" 2>&1 &
    program=$!
}

fail() {
    echo "$1"
    tail -n 40 "$folder/said"
    exit 1
}

# Waits until the program has said a line.
heard() {
    eventually said_or_over "$1" && said "$1" || fail "Not heard: $1. This was:"
}
said() { grep -qxF -- "$1" "$folder/said"; }
said_or_over() { said "$1" || ! kill -0 "$program" 2>/dev/null; }

# Waits for the program's end: ended CODE WHAT. No sanitizer may have found anything.
ended() {
    local code=0
    wait "$program" || code=$?
    [ $code = "$1" ] || fail "$2: exit code $code, not $1."
    ! grep -qE 'runtime error|ERROR: (Address|Leak)Sanitizer' "$folder/said" ||
        fail "$2: a sanitizer's message."
}

# Until the program has gone through some frames, in each of which it rests at least once, or ended.
frames_pass() {
    local enough=$(($(rests) + 12))
    eventually has_rested $enough
}
has_rested() {
    local times
    times=$(rests)
    [ "${times:-$1}" -ge "$1" ]
}
rests() { awk '/^voluntary/ { print $2 }' "/proc/$(pgrep -P "$program")/status" 2>/dev/null || true; }

# The pointer, which begins in the middle of the game's 640 x 480 pixels.
pointer_x=320 pointer_y=240
move() {
    xdotool mousemove_relative --sync -- $(($1 - pointer_x)) $(($2 - pointer_y))
    pointer_x=$1 pointer_y=$2
    frames_pass
}
click() {
    [ "$1 $2" = "$pointer_x $pointer_y" ] || move "$1" "$2"
    xdotool click 1
    frames_pass
}
