#!/usr/bin/env bash
# powerpc-zlib.sh DIRECTORY: builds zlib for PowerPC from Debian's source into the directory,
# once.
set -euo pipefail
target=$(mkdir -p "$1" && cd "$1" && pwd)
[ -f "$target/lib/libz.a" ] && exit 0

# The machine's own Debian archive, asked for sources, without touching its lists.
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$work/lists/partial" "$work/no-parts"
apt-get indextargets --format 'deb-src $(REPO_URI) $(CODENAME) $(COMPONENT)' 'Created-By: Packages' 'Codename: bookworm' |
    sort -u >"$work/sources.list"
apt=(apt-get -qq -o Dir::Etc::SourceList="$work/sources.list" -o Dir::Etc::SourceParts="$work/no-parts"
    -o Dir::State::Lists="$work/lists" -o APT::Sandbox::User=root)
"${apt[@]}" update
cd "$work"
"${apt[@]}" source zlib/bookworm >/dev/null

cd zlib-*/
CHOST=powerpc-linux-gnu CFLAGS=-O2 ./configure --static --prefix="$target" >/dev/null
make -j"$(nproc)" install >/dev/null
