#!/usr/bin/env bash
# needs.sh BUILD: notes in BUILD/needs.txt for which Debian the programs of this build folder are, and which packages have
# the libraries that these name, whether they are linked or opened when they are needed.
set -euo pipefail
source "$(dirname "$0")/../scripts/common.sh"
cd "$1"
shopt -s nullglob
names=$(LC_ALL=C grep -aohE '\blib[-+._[:alnum:]]+\.so\.[.[:alnum:]]+' \
    bin/{vesk*,Velm*,packagemaker*,*.so,Plugins/*/*.so} | sort -u)
files=()
for name in $names; do files+=({/usr,}/lib/*-linux-gnu/"$name"); done
# Of the two paths of a file a package has one.
packages=$({ dpkg -S "${files[@]}" 2>/dev/null || true; } | sed '/^diversion /d; s/:.*//' | sort -u | xargs)
printf '%s\n' "$(debian_version)" "$packages" >needs.txt
