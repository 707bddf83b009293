#!/usr/bin/env bash
# powerpc-zlib.sh DIRECTORY: builds zlib for PowerPC from Debian's source into the directory,
# once.
set -euo pipefail
shopt -s nullglob
target=$(mkdir -p "$1" && cd "$1" && pwd)
[ -f "$target/lib/libz.a" ] && exit 0

# The machine's own archives, asked for sources, without touching its lists. One that has none
# does no harm.
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/lists/partial" "$work/sources"
for file in /etc/apt/sources.lis[t] /etc/apt/sources.list.d/*.{list,sources}; do
    sed -E '/^deb-src/d; s/^deb /deb-src /; s/^Types:.*/Types: deb-src/' "$file" >"$work/sources/${file##*/}"
done
apt=(apt-get -qq -o Dir::Etc::SourceList=/dev/null -o Dir::Etc::SourceParts="$work/sources"
    -o Dir::State::Lists="$work/lists" -o APT::Sandbox::User=root)
"${apt[@]}" update || true
cd "$work"
"${apt[@]}" source "zlib/$(. /etc/os-release && echo "$VERSION_CODENAME")" >/dev/null

# Its Makefile takes no path with blanks.
cd zlib-*/
CHOST=powerpc-linux-gnu CC=powerpc-linux-gnu-gcc CFLAGS=-O2 ./configure --static --prefix="$work/out" >/dev/null
make -j"$(nproc)" install >/dev/null
cp -r "$work/out/include" "$work/out/lib" "$target"
