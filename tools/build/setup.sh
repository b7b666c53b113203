# Sourced by run, test and check: installs what is missing and offers `build`.
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/../.." && pwd)
cd "$root" || exit 2
export JOBS=${JOBS:-$(nproc)}

sudo=; [ "$(id -u)" -eq 0 ] || sudo=sudo

install_packages() {
    local missing=() package
    for package in $(cat tools/packages.txt); do
        dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing ${missing[*]}"
    $sudo apt-get update -qq
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# V8 comes in a package that can't be installed beside other editions of Node.js, so it is only unpacked.
download_v8() {
    apt-get download -qq libnode-dev libnode108 2>/dev/null ||
        { $sudo apt-get update -qq && apt-get download -qq libnode-dev libnode108; }
}

unpack_v8() {
    local place=build/packages/node fresh
    [ -d "$place" ] && return
    echo "Unpacking V8"
    mkdir -p build/packages
    fresh=$(mktemp -d -p build/packages)
    if ! (cd "$fresh" && download_v8 && for package in *.deb; do dpkg-deb -x "$package" . || exit 1; done && rm ./*.deb); then
        rm -rf "$fresh"
        echo "V8 can't be had: apt-get download libnode-dev libnode108"
        exit 1
    fi
    # Whoever comes second finds it done.
    mv -T "$fresh" "$place" 2>/dev/null || rm -rf "$fresh"
}

# build PRESET [TARGET...]
build() {
    local preset=$1; shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >"/tmp/configure.$$" 2>&1 ||
        { cat "/tmp/configure.$$"; exit 1; }
    rm -f "/tmp/configure.$$"
    ninja -C "build/$preset" -j "$JOBS" "$@"
}

install_packages
unpack_v8
