# What `run` and `test` share: finding out what the machine lacks, and building.
# shellcheck shell=bash
set -euo pipefail

say() { printf '%s\n' "$*" >&2; }

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# need PACKAGE...: installs those that are missing.
need() {
    if ! command -v apt-get >/dev/null || ! command -v dpkg-query >/dev/null; then
        say "This script knows Debian 12 and its relatives only. Elsewhere, install what these Debian packages hold"
        say "and build with CMake (see README.md): $*"
        exit 2
    fi
    local present missing=() package
    present=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' "$@" 2>/dev/null || true)
    for package in "$@"; do
        grep -qx "$package installed" <<<"$present" || missing+=("$package")
    done
    [ ${#missing[@]} = 0 ] && return
    say "Installing ${missing[*]} ..."
    if [ "$(id -u)" != 0 ] && ! command -v sudo >/dev/null; then
        say "That takes root's rights, and there is no sudo here. As root: apt-get install ${missing[*]}"
        exit 2
    fi
    as_root apt-get update -qq
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET DIRECTORY TARGET [CMAKE-OPTION...]: configures when there is something new to
# know; Ninja does so by itself when a CMake file changed.
build() {
    local preset=$1 directory=$2 target=$3 option
    shift 3
    local known=yes
    [ -f "$directory/build.ninja" ] || known=no
    for option in "$@"; do
        grep -qs "^${option%%=*}:[A-Z]*=${option#*=}\$" "$directory/CMakeCache.txt" || known=no
    done
    if [ $known = no ]; then
        cmake --preset "$preset" "${@/#/-D}"
    fi
    cmake --build "$directory" --target "$target"
}
