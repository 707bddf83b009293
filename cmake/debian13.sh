#!/usr/bin/env bash
# Builds the program and its tests on Debian 13, whose compiler and libraries are newer, in a folder that
# is gone afterwards. Only a failed build is a failure: not every machine can set such a folder up.
cd "$(dirname "$(readlink -f "$0")")/.."
. cmake/machine.sh

# The archive from which this machine has its own Debian.
# shellcheck disable=SC2016
mirror=$(apt-get indextargets --format '$(REPO_URI)' 'Created-By: Packages' 'Label: Debian' | sed -n 1p || true)
said=$(mktemp)
trap 'rm "$said"' EXIT

# What doesn't compile shows without optimization and debug information, too, and in half the time. Warnings of
# another compiler than ours are no errors.
compile='cmake --log-level=NOTICE -S /srv -B /srv/build -G Ninja -DSORVANE_TESTS=ON \
        -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG= &&
    ninja --quiet -C /srv/build'
if mmdebstrap --quiet --variant=essential --include="${test_packages[*]}" \
    --customize-hook='copy-in CMakeLists.txt cmake src tests bench /srv' \
    --customize-hook="echo It is set up. && chroot \"\$1\" env -u CI sh -c '$compile'" \
    trixie /dev/null "$mirror" >"$said" 2>&1; then
    say "It builds there."
elif grep -qx 'It is set up.' "$said"; then
    cat "$said"
    exit 1
else
    say "Not tried: a folder with Debian 13 can't be set up here."
    cat "$said"
fi
