#!/usr/bin/env bash
# Whether this compiles on ARM, too, asked from any machine: only what includes headers of the system, as those of the
# libraries are this machine's.
set -eu
# There the build itself tells.
[ "$(uname -m)" != aarch64 ] || exit 0
. "$(dirname "$0")/setup.sh"
# Debian 12 has version 12 of it, Debian 13 version 14.
package=libstdc++-$(ls /usr/lib/gcc/"$(uname -m)"-linux-gnu | sort -V | tail -n 1)-dev-arm64-cross
dpkg-query -W "$package" >/dev/null 2>&1 ||
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$package" >/dev/null

system='^#include <(sys/|netinet/|arpa/|cxxabi|dlfcn|fcntl|link|malloc|poll|pthread|signal|ucontext|unistd)'
v8=$(find build/packages/ -maxdepth 1 -name 'node-*' | sort -V | tail -n 1)/usr/include
git grep -lE "$system" -- '*.cpp' ':!*Test.cpp' ':!*Bench.cpp' |
    xargs -P "$JOBS" -I{} clang++-19 --target=aarch64-linux-gnu -std=c++23 -fsyntax-only -fsigned-char -I. \
        -Wno-deprecated-declarations -isystem "$v8" -include cmake/Standard.h \
        -idirafter "/usr/include/$(uname -m)-linux-gnu" {}
