# Sourced by run, test and check: installs what is missing and offers `build`.
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/../.." && pwd)
cd "$root" || exit 2
export JOBS=${JOBS:-$(nproc)}

sudo=; [ "$(id -u)" -eq 0 ] || sudo=sudo

install_packages() {
    local missing=() package packages known
    packages=$(cat tools/packages.txt)
    # Debian 12's own Boost is too old, so it has a newer one besides. Debian 13's own will do.
    grep -qs '^VERSION_CODENAME=bookworm' /etc/os-release || packages=${packages//1.81/}
    # Asked once for all: one by one they cost each start seconds.
    known=$(dpkg-query -W -f='<${Package} ${db:Status-Status}>' $packages 2>/dev/null || true)
    for package in $packages; do
        [[ $known == *"<$package installed>"* ]] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if ! grep -qsE '^VERSION_CODENAME=(bookworm|trixie)' /etc/os-release; then
        echo "This needs Debian 12 or 13, whose packages are used. Here these are missing: ${missing[*]}"
        exit 1
    fi
    if [ -n "$sudo" ] && ! command -v sudo >/dev/null; then
        printf 'Packages are missing, and there is no sudo. As root:\n  apt-get update\n  apt-get install %s\n' "${missing[*]}"
        exit 1
    fi
    echo "Installing what this is built with, once. First apt reads what there is:"
    $sudo apt-get update
    $sudo env LC_ALL=C apt-get install --download-only --assume-no --no-install-recommends "${missing[@]}" |
        grep -E ' newly |^Need |^After ' || true
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
}

# V8 comes in a package that can't be installed beside other editions of Node.js, so it is only unpacked: into a folder
# with its version in the name, so that what uses it is built anew once Debian has mended it.
# Not asked of `apt-cache policy`, which answers in the user's language.
v8_library() {
    apt-cache show --no-all-versions libnode-dev | sed -n 's/.*\(libnode[0-9]*\) (= \([^)]*\).*/\1=\2/p'
}

unpack_v8() {
    local place library fresh
    place=$(find build/packages/ -maxdepth 1 -name 'node-*' 2>/dev/null | sort -V | tail -n 1)
    # Asked again only when apt has read new lists.
    [ -n "$place" ] && [ ! /var/lib/apt/lists -nt "$place" ] && return
    library=$(v8_library)
    if [ -z "$library" ]; then $sudo apt-get update; library=$(v8_library); fi
    place=build/packages/node-${library#*=}
    [ -d "$place" ] && touch "$place" && return
    echo "Unpacking V8: $library"
    mkdir -p build/packages
    fresh=$(mktemp -d -p build/packages)
    if ! (cd "$fresh" && apt-get download -qq -o APT::Sandbox::User="$(id -un)" libnode-dev "$library" &&
        for package in *.deb; do dpkg-deb -x "$package" . || exit 1; done && rm ./*.deb); then
        rm -rf "$fresh"
        echo "V8 can't be had: apt-get download libnode-dev $library"
        exit 1
    fi
    # Whoever comes second finds it done.
    mv -T "$fresh" "$place" 2>/dev/null || rm -rf "$fresh"
}

# Headers that Debian has mended bear an old date: Ninja takes them for the same, the compiler refuses them. In all
# folders, as `./check` and a debugger's build have their own.
drop_outdated() {
    local precompiled headers
    for precompiled in build/*/*.pch; do
        [ -f "$precompiled.d" ] || continue
        headers=$(grep -o ' /usr/[^ ]*' "$precompiled.d" || true)
        # Ninja sees by itself which ones are gone. What seems to come from the future would do so at each start.
        [ -z "$(find $headers -cnewer "$precompiled" ! -newerct now -print -quit 2>/dev/null)" ] ||
            rm -f "$precompiled"
    done
}

# build PRESET [TARGET...]
build() {
    local preset=$1 said; shift
    if [ ! -f "build/$preset/build.ninja" ]; then
        echo "The first build takes some minutes"
        said=$(cmake --preset "$preset" 2>&1) || { echo "$said"; exit 1; }
    fi
    # An edited source may no longer stand beside its neighbour.
    [ ! -d "build/$preset/joined" ] || python3 tools/build/joined.py "build/$preset/joined"
    ninja -C "build/$preset" -j "$JOBS" "$@"
}

install_packages
unpack_v8
drop_outdated
