# What `run`, `play` and `test` share: finding out what the machine lacks, and building.
# shellcheck shell=bash
set -euo pipefail

# What the chat window is built with.
# shellcheck disable=SC2034
window_packages=(libsdl2-dev libsdl2-mixer-dev libwebp-dev libfreetype-dev libfontconfig-dev libregina3-dev
    fonts-noto-color-emoji fonts-dejavu-core)
# What the tests and their data centre need beside it.
# shellcheck disable=SC2034
test_packages=(g++ cmake ninja-build zlib1g-dev libssl-dev libjpeg-dev libpng-dev googletest "${window_packages[@]}")

say() { printf '%s\n' "$*" >&2; }

is_watched() { [ -t 1 ] && [ "${TERM:-dumb}" != dumb ] && [ "${CI:-}" != true ]; }

# steps PATTERN: prints what it reads. When somebody watches, the lines that match take turns
# in one place: they only tell how far it is.
steps() {
    if ! is_watched; then
        cat
        return
    fi
    local line
    while IFS= read -r line || [ -n "$line" ]; do
        line=${line%$'\r'}  # as apt ends them
        if [[ $line =~ $1 ]]; then
            # Cut at the right edge, wherever that is by now.
            printf '\r\e[?7l%s\e[K\e[?7h' "$line"
        else
            printf '\r\e[K%s\n' "$line"
        fi
    done
    printf '\r\e[K'
}

# keep DIRECTORY...: makes them, and ends when something in them isn't ours to write.
keep() {
    local foreign=$PWD
    if mkdir -p "$@" 2>/dev/null; then
        foreign=$(find "$@" \( -type d -o -name '.ninja_*' -o -name .turn \) ! -writable -print -quit 2>/dev/null || true)
    fi
    [ -n "$foreign" ] || return 0
    say "You can't write to $foreign."
    say "If an earlier run as root made it, take it back, as root: chown -R $(id -u) \"$PWD\""
    say "If the sources belong to somebody else, work in a copy."
    exit 2
}

# need_display OPTION...: ends where they open a window that nobody could see.
need_display() {
    [ -z "${DISPLAY:-}${SORVANE_SCRIPT:-}" ] || return 0
    local option
    for option; do
        case $option in
            --gui-test | --gui-chats | --gui-chats-live | --gui-live | --gui-live-debug)
                say "There is no display (X11) here for a window. The chat in this console: ./${0##*/} --mtproto-start"
                exit 2
                ;;
        esac
    done
}

install_packages() {
    local as_root=()
    if [ "$(id -u)" != 0 ]; then
        type sudo &>/dev/null || return
        as_root=(sudo)
    fi
    # One command, since sudo asks whoever has no right to it each time. What it says itself isn't
    # apt's. An archive that can't be reached may not be needed. A new system updates itself in its
    # first minutes, and apt doesn't wait for the lists. In a container, another system has locks of
    # the same names.
    # shellcheck disable=SC2016
    "${as_root[@]}" sh -c '
        exec 2>&1
        wait_for() {
            while lslocks -no INODE,PATH | grep -qx " *$(stat -c %i "$1") $1"; do
                echo "Waiting for another update of this system ..."
                sleep 1
            done
        }
        wait_for /var/lib/apt/lists/lock
        apt-get update
        wait_for /var/lib/dpkg/lock-frontend
        DEBIAN_FRONTEND=noninteractive apt-get install -o DPkg::Lock::Timeout=600 \
            -y --no-install-recommends "$@"' sh "$@"
}

# need PACKAGE...: installs those that are missing. Only what a program prints belongs to the output.
need() {
    if ! type apt-get dpkg-query &>/dev/null; then
        # Whatever else is missing, CMake will name it.
        type c++ cmake ninja &>/dev/null && return
        say "Please install a C++ compiler, CMake and Ninja first. What Debian's packages are called: $*"
        exit 2
    fi
    local present missing=() package
    present=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' "$@" 2>/dev/null || true)
    for package in "$@"; do
        grep -qx "$package installed" <<<"$present" || missing+=("$package")
    done
    [ ${#missing[@]} != 0 ] || return 0
    say "Installing ${missing[*]} ..."
    # Only errors and warnings stay. In a file or a pipe, so does what it waits for.
    if is_watched; then
        install_packages "${missing[@]}" | steps '^($|[^EW]|.[^:]|.: Failed to fetch)'
    else
        install_packages "${missing[@]}" | sed -un '/^\([EW]: \|dpkg: \|Waiting for \)/p'
    fi && return
    say "That takes root and the network. By hand, as root: apt-get update && apt-get install ${missing[*]}"
    exit 2
} >&2

# build PRESET DIRECTORY TARGET [CMAKE-OPTION...]: configures when there is something new to
# know; Ninja does so by itself when a CMake file changed.
build() {
    local preset=$1 directory=$2 target=$3 option turn
    shift 3
    # `run`, `play` and `test` may be started side by side, but two builds would write the same files.
    mkdir -p "$directory"
    exec {turn}>"$directory/.turn"
    if type flock &>/dev/null && ! flock -n "$turn"; then
        say "Waiting for another build ..."
        flock "$turn"
    fi
    local known=yes afresh=() sources
    [ -f "$directory/build.ninja" ] || known=no
    # In a folder that was copied or moved it would go on with the sources at the old place.
    sources=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$directory/CMakeCache.txt" 2>/dev/null || true)
    if [ -n "$sources" ] && ! [ "$sources" -ef . ]; then
        known=no
        afresh=(--fresh)
    fi
    for option in "$@"; do
        grep -qs "^${option%%=*}:[A-Z]*=${option#*=}\$" "$directory/CMakeCache.txt" || known=no
    done
    if [ $known = no ]; then
        cmake --preset "$preset" "${afresh[@]}" "${@/#/-D}" 2>&1 | steps '^(-- |Preset CMake|  [A-Z_]+=|$)'
    fi
    cmake --build "$directory" --target "$target" 2>&1 |
        sed -uE '/^ninja: no work to do|Re-checking globbed/d' |
        steps '^(\[[0-9]+/[0-9]+\]|-- )'
    exec {turn}>&-
}
