#!/usr/bin/env bash
# Builds the program and its tests on Debian 13, whose compiler and libraries are newer, in a folder that
# is gone afterwards. The tests of real windows run there, too: over SDL 2, and over SDL 3, which stands in for it
# on the newest systems. Only a failed build or test is a failure: not every machine can set such a folder up.
cd "$(dirname "$(readlink -f "$0")")/.."
. cmake/machine.sh

# The archive from which this machine has its own Debian.
# shellcheck disable=SC2016
mirror=$(apt-get indextargets --format '$(REPO_URI)' 'Created-By: Packages' 'Label: Debian' | sed -n 1p || true)
said=$(mktemp)
trap 'rm "$said"' EXIT

# What doesn't compile shows without optimization and debug information, too, and in half the time. Warnings of
# another compiler than ours are no errors. Only the build gives way to whatever else runs: tests have to be in time.
compile='cmake --log-level=NOTICE -S /srv -B /srv/build -G Ninja -DSORVANE_TESTS=ON \
        -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG= &&
    nice -n 19 ninja --quiet -C /srv/build'
try='ctest --test-dir /srv/build --output-on-failure --no-tests=error -j 4 -R "^amigaos_desktop_sdl|window_on_a_desktop"'
# A copy beyond the end of a picture doesn't always crash. AddressSanitizer sees it, whichever library makes it.
# shellcheck disable=SC2016
over_sdl3='LD_LIBRARY_PATH=/usr/lib/$(g++ -print-multiarch)/sdl2-compat \
    LD_PRELOAD=$(g++ -print-file-name=libasan.so) ASAN_OPTIONS=detect_leaks=0'
if mmdebstrap --quiet --variant=essential --include="${test_packages[*]} xvfb xdotool libsdl2-compat" \
    --customize-hook='copy-in CMakeLists.txt cmake src tests bench /srv' \
    --customize-hook="echo It is set up. && chroot \"\$1\" env -u CI sh -c '$compile && $try && $over_sdl3 $try'" \
    trixie /dev/null "$mirror" >"$said" 2>&1; then
    say "It builds there, and its windows work."
elif grep -qx 'It is set up.' "$said"; then
    cat "$said"
    exit 1
else
    say "Not tried: a folder with Debian 13 can't be set up here."
    cat "$said"
fi
