# What ./play, ./test and ./bench share: they install what is missing and build.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
me=$(basename "$0")

say() { echo "$me: $*"; }
fail() {
    echo "$me: $*" >&2
    exit 1
}

# Installs the packages of scripts/packages.txt that this machine lacks; asks nobody when there are none.
install_packages() {
    local wanted missing as_root=() log
    wanted=$(sed 's/#.*//' scripts/packages.txt)
    command -v dpkg-query >/dev/null || fail "this is no Debian system; install yourself what scripts/packages.txt lists"
    missing=$(comm -13 \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u) \
        <(printf '%s\n' $wanted | sort -u))
    [ -n "$missing" ] || return 0

    say "installing" $missing
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "installing needs root, and there is no sudo; run: apt-get install" $missing
        as_root=(sudo)
    fi
    log=$(mktemp)
    if ! { "${as_root[@]}" apt-get -qq update &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq -y --no-install-recommends \
            -o DPkg::Lock::Timeout=300 install $missing; } >"$log" 2>&1; then
        fail "can't install packages: $(grep -E '^(E:|sudo:)' "$log" | head -1 || true) (all of it: $log)"
    fi
    rm -f "$log"
}

# build FOLDER TARGET [CMAKE OPTION...]
build() {
    local folder=$1 target=$2
    shift 2
    # A tree that was moved or copied with its build folder starts over.
    if [ -f "$folder/CMakeCache.txt" ] && ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt"; then
        rm -rf "$folder"
    fi
    say "building $target in $folder"
    [ -f "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
        { cat "$folder.log" >&2; rm -f "$folder.log"; fail "can't set up the build"; }
    rm -f "$folder.log"
    ninja -C "$folder" --quiet "$target" || fail "the build fails"
}
