#!/usr/bin/env bash
# publish.sh BUILD KEY TREE [SUFFIX]: publishes the programs of a build folder as the package "Vesk", and each of its
# plug-ins as a package of its own, in the tree (update/PACKAGES.md). SUFFIX makes the version a higher one.
set -euo pipefail
programs=$1/bin key=$2 tree=$3
descriptions=$(dirname "$0")
version=$(sed -n 's/^product \([0-9.]*\)\.[0-9]*$/\1/p' "$descriptions/../resources/Version.txt")${4:-}
work=$(mktemp -d)
trap 'rm -r "$work"' EXIT

# publish DESCRIPTION NAME TITLE: packs what lies in $work/files.
publish() {
    find "$work/files" -type f \( -perm -u+x -o -name '*.so' \) -exec strip {} +
    sed "s/@NAME@/$2/; s/@TITLE@/${3//[&\/]/\\&}/; s/@VERSION@/$version/" "$descriptions/$1" >"$work/description.xml"
    "$programs/packagemaker" "$tree" "$work/description.xml" "$work/files" --key "$key"
    rm -r "$work/files"
}

mkdir "$work/files"
for file in vesk vesk.chm advertising.chm libvesk-{platform,display,spooler}.so vesk-installer vesk-run \
    VelmTrayNotifier VelmUpdateService; do
    if [ -e "$programs/$file" ]; then cp "$programs/$file" "$work/files"; fi
done
publish Program.xml Vesk Vesk

for descriptor in "$programs"/Plugins/*/*.jqxpi; do
    [ -e "$descriptor" ] || continue
    folder=$(dirname "$descriptor")
    mkdir -p "$work/files/Plugins"
    cp -r "$folder" "$work/files/Plugins"
    # What the sample cities that ./run makes have added. Only the town's package is installed.
    rm -f "$work"/files/Plugins/LumoLan/{city,metropolis}.jql "$work"/files/Plugins/LumoLayer/*.kmz
    publish Plugin.xml "$(basename "$folder")" "$(sed -n 's|.*<name>\(.*\)</name>.*|\1|p' "$descriptor" | head -1)"
done
