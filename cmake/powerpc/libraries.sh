#!/usr/bin/env bash
# libraries.sh DIRECTORY: builds zlib, FreeType and libwebp for PowerPC from Debian's sources into
# the directory, once.
set -euo pipefail
shopt -s nullglob
here=$(cd "$(dirname "$0")" && pwd)
target=$(mkdir -p "$1" && cd "$1" && pwd)
[ -d "$target/include" ] && exit 0

# The machine's own archives, asked for sources, without touching its lists. One that has none
# does no harm.
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/lists/partial" "$work/sources" "$work/out/lib" "$work/out/include"
for file in /etc/apt/sources.lis[t] /etc/apt/sources.list.d/*.{list,sources}; do
    sed -E '/^deb-src/d; s/^deb /deb-src /; s/^Types:.*/Types: deb-src/' "$file" >"$work/sources/${file##*/}"
done
apt=(apt-get -qq -o Dir::Etc::SourceList=/dev/null -o Dir::Etc::SourceParts="$work/sources"
    -o Dir::State::Lists="$work/lists" -o APT::Sandbox::User=root)
"${apt[@]}" update || true
cd "$work"
release=$(. /etc/os-release && echo "$VERSION_CODENAME")
"${apt[@]}" source "zlib/$release" "freetype/$release" "libwebp/$release" >/dev/null

# quietly COMMAND...: says something only when it fails.
quietly() { "$@" >"$work/said" 2>&1 || { cat "$work/said" >&2; exit 1; }; }

# with_cmake SOURCES TARGET: builds one library.
with_cmake() {
    quietly cmake -S "$1" -B "$1/build" -G Ninja --toolchain "$here/../powerpc.cmake" \
        -DCMAKE_BUILD_TYPE=Release -DBUILD_SHARED_LIBS=OFF -DCMAKE_DISABLE_FIND_PACKAGE_PkgConfig=ON
    quietly cmake --build "$1/build" --target "$2"
    find "$1/build" -name "lib$2.a" -exec cp {} out/lib/ \;
}

# Its Makefile takes no path with blanks.
(
    cd zlib-*/
    export CHOST=powerpc-linux-gnu CC=powerpc-linux-gnu-gcc CFLAGS=-O2
    quietly ./configure --static --prefix="$work/out"
    quietly make -j"$(nproc)" install
)
# Its own copy of zlib would be a second one.
sed -i '/define FT_CONFIG_OPTION_USE_ZLIB/d' freetype-*/include/freetype/config/ftoption.h
with_cmake freetype-*/ freetype
with_cmake libwebp-*/ webp
cp -r freetype-*/include/* libwebp-*/src/webp out/include

# What the program loads when it needs it, and what fontconfig.cpp stands in for: their headers are the
# same on each processor, but for one.
cp -rL /usr/include/{SDL2,X11,fontconfig} out/include
sed '/INTRIN_H/d' "/usr/include/$(gcc -print-multiarch)/SDL2/_real_SDL_config.h" >out/include/SDL2/_real_SDL_config.h
cp -r out/lib out/include "$target"
