#!/usr/bin/env bash
# publish.sh BUILD TREE [--publisher FILE] [--key PRIVATE.pem] [--suffix SUFFIX]: publishes the programs of a build folder
# as the package "Vesk", and each of its plug-ins as a package of its own, in the tree (update/PACKAGES.md).
#
# --publisher FILE   what the programs get as their publisher.conf, in place of that at the top of the source tree
# --key PRIVATE.pem  signs with this key, in place of the one that the publisher's file names
# --suffix SUFFIX    makes the version a higher one
#
# Who was interrupted calls it again: what is published already, and is the same, stays as it is.
set -euo pipefail
descriptions=$(dirname "$0")
source "$descriptions/../scripts/common.sh"
tell_failure
programs=${1:?a build folder is missing}/bin tree=${2:?a folder for the packages is missing}
publisher=$descriptions/../publisher.conf key= suffix=
shift 2
while [ $# -gt 0 ]; do
    case $1 in
    --publisher) publisher=${2:?a file is missing} ;;
    --key) key=${2:?a key is missing} ;;
    --suffix) suffix=${2?a suffix is missing} ;;
    *)
        sed -n '2,8s/^# \{0,1\}//p' "$0" >&2
        exit 2
        ;;
    esac
    shift 2
done

if [ -z "$key" ]; then
    # What clients get must be whole and of one time; ./run builds only a part of it.
    ninja -C "$programs/.." programs
    key=$("$programs/packagemaker" --check "$publisher")
    : "${key:?"$publisher names no private key"}"
fi
version=$(sed -n 's/^product \([0-9.]*\)\.[0-9]*$/\1/p' "$descriptions/../resources/Version.txt")$suffix
work=$(mktemp -d)

# publish DESCRIPTION NAME TITLE: packs what lies in $work/files.
publish() {
    doing="$2-$version was not packed. Mend what stands above, and call the same again"
    # A PC that only installs what was built elsewhere may lack the tool: its programs are larger, and run as well.
    if command -v strip >/dev/null; then
        find "$work/files" -type f \( -perm -u+x -o -name '*.so' \) -exec strip {} +
    fi
    sed "s/@NAME@/$2/; s/@TITLE@/${3//[&\/]/\\&}/; s/@VERSION@/$version/" "$descriptions/$1" >"$work/description.xml"
    "$programs/packagemaker" "$tree" "$work/description.xml" "$work/files" --key "$key"
    rm -r "$work/files"
}

mkdir "$work/files"
for file in "$programs"/{vesk,vesk.chm,advertising.chm,libvesk-{platform,display,spooler}.so,lib*.so.*,licences.txt} \
    "$programs"/{vesk-installer,vesk-run,VelmTrayNotifier,VelmUpdateService}; do
    if [ -e "$file" ]; then cp "$file" "$work/files"; fi
done
sed '/^[^#=]*private_key/d' "$publisher" >"$work/files/publisher.conf"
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
