# A virtual screen for one program, and what a player does in front of it. To be sourced by bash.

# Starts a screen of its own (1024x768, 24 bits) and points DISPLAY to it until the script ends.
screen_start() {
    local size=${1:-1024x768}
    local told
    told=$(mktemp)
    Xvfb -displayfd 3 -screen 0 "${size}x24" -nolisten tcp 3>"$told" 2>/dev/null &
    screen_process=$!
    trap 'kill $screen_process 2>/dev/null || true' EXIT
    for _ in $(seq 100); do
        [ -s "$told" ] && break
        sleep 0.05
    done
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
    convert "$1" -depth 8 -format "%[fx:int(255*p{$2,$3}.r+.5)],%[fx:int(255*p{$2,$3}.g+.5)],%[fx:int(255*p{$2,$3}.b+.5)]" info:
}
