# What ./play, ./test and ./bench share: they install what is missing and build.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
me=$(basename "$0")

say() { echo "$me: $*"; }
fail() {
    echo "$me: $*" >&2
    exit 1
}
[ -w . ] || fail "you may not write to $PWD; copy it to a folder of your own"

# Reads apt's status lines; a terminal shows them in one line, like the build's progress.
show_install_progress() {
    local line status='^(dl|pm)status:.*:([0-9]+)\.[0-9]+:(.*)$'
    while IFS= read -r line; do
        if [[ -t 1 && $line =~ $status ]]; then
            printf '\r\e[K%s: %3d%% %.60s' "$me" "${BASH_REMATCH[2]}" "${BASH_REMATCH[3]}"
        fi
    done
    [ ! -t 1 ] || printf '\r\e[K'
}

# Installs what scripts/packages.txt names and this machine lacks; needs no root when there is nothing.
install_packages() {
    local wanted checked=.cache/packages known=/var/lib/dpkg/status plan log as_root=()
    if ! command -v apt-get >/dev/null; then
        say "this is no Debian system; if the build fails, install what scripts/packages.txt lists"
        return 0
    fi
    # Asking apt takes a second, so it is asked again only after the list or the installed packages changed.
    [ ! "$checked" -nt scripts/packages.txt ] || [ ! "$checked" -nt "$known" ] || return 0
    wanted=$(sed 's/ *#.*//; /^$/d' scripts/packages.txt | paste -sd,)
    if ! plan=$(apt-get satisfy --simulate --no-install-recommends "$wanted" 2>&1) || grep -q '^Inst ' <<<"$plan"; then
        say "installing the compiler and the libraries that the game needs"
        if [ "$(id -u)" != 0 ]; then
            { command -v sudo >/dev/null && sudo true; } ||
                fail "installing needs root; run as root: apt-get satisfy --no-install-recommends '$wanted'"
            as_root=(sudo)
        fi
        log=$(mktemp)
        "${as_root[@]}" apt-get -qq update >"$log" 2>&1 || true # a source that fails may not be needed
        if ! "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -q -y --no-install-recommends \
            -o DPkg::Lock::Timeout=300 -o APT::Status-Fd=1 satisfy "$wanted" 2>&1 | tee -a "$log" | show_install_progress; then
            grep -qE 'Temporary failure resolving|Could not (resolve|connect)|Cannot initiate the connection' "$log" &&
                fail "the packages can't be fetched; connect this machine to the internet and run this again"
            grep -q ' Depends: ' "$log" &&
                fail "this system doesn't offer $(sed -n 's/.* Depends: \(.*\) but .*/\1/p' "$log" | paste -sd';');" \
                    "use Debian 12 or 13"
            fail "can't install packages: $(grep -m1 '^E:' "$log" || tail -1 "$log") (all of it: $log)"
        fi
        rm -f "$log"
    fi
    mkdir -p .cache
    touch "$checked"
}

# Ends with the likeliest reason why the build stopped.
build_fails() {
    [ "$(df -Pk . | awk 'END { print $4 }')" -gt 100000 ] ||
        fail "the disk is full; make room for 1 GB and run this again: it goes on where it stopped"
    fail "the build fails, see above"
}

# build FOLDER TARGET [CMAKE OPTION...]
build() {
    local folder=$1 target=$2 home headers quiet=()
    shift 2
    [ ! -e "$folder" ] || [ -z "$(find "$folder" ! -writable ! -type l -print -quit)" ] ||
        fail "$folder holds files of another user, perhaps from a run with sudo; remove it: sudo rm -rf '$PWD/$folder'"
    # A tree that was moved or copied with its build folder starts over.
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    [ -z "$home" ] || [ "$home" -ef . ] || rm -rf "$folder"

    if [ -d "$folder" ]; then
        say "building $target in $folder"
    else
        say "building $target in $folder, which takes some minutes the first time"
    fi
    mkdir -p "$folder" || build_fails
    # A build folder of another version is reconfigured, from scratch if necessary.
    if [ ! -f "$folder/build.ninja" ] || ! ninja -C "$folder" build.ninja >"$folder/setup.log" 2>&1; then
        cmake --fresh -S . -B "$folder" -G Ninja "$@" >"$folder/setup.log" 2>&1 ||
            { cat "$folder/setup.log" >&2; build_fails; }
    fi
    # An upgraded package's headers have old dates, so ninja would keep what was precompiled from the previous ones, and clang
    # refuses that.
    headers=$(find /var/lib/dpkg/info -name '*-dev*.list' -printf '%T@ %p\n' 2>/dev/null | sort -n | sed -n '$s/^[^ ]* //p') || true
    [ -z "$headers" ] || find "$folder" -name '*.pch' ! -newer "$headers" -delete
    [ -t 1 ] || quiet=(--quiet) # a terminal shows the progress in one line; a log would get thousands
    NINJA_STATUS="$me: %p (%es) " ninja -C "$folder" "${quiet[@]}" "$target" || build_fails
}
