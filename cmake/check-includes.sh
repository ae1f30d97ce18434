#!/bin/bash
# check-includes.sh ALLOWED,FOLDERS FOLDER...: fails when a file below one of these folders of game/ includes a folder of
# game/ that is not allowed, or a server. Tests and benchmarks may include anything.
allowed=${1//,/|}
shift
found=$(grep -rnE --include='*.h' --include='*.cpp' --exclude-dir=tests --exclude-dir=bench '^#include "(game|servers)/' "$@" |
    grep -vE "#include \"game/($allowed)/")
[ -n "$found" ] || exit 0
sed -E 's,^([^:]+:[0-9]+):#include (.*),game/\1: error: \2 belongs to a higher layer (see ARCHITECTURE.md),' <<<"$found" >&2
exit 1
