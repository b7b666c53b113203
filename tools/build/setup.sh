# Sourced by run, test and check: installs what is missing and offers `build`.
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/../.." && pwd)
cd "$root" || exit 2
export JOBS=${JOBS:-$(nproc)}

install_packages() {
    local missing=() package
    for package in $(cat tools/packages.txt); do
        dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing ${missing[*]}"
    local sudo=; [ "$(id -u)" -eq 0 ] || sudo=sudo
    $sudo apt-get update -qq
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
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
