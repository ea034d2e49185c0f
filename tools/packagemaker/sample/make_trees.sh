#!/usr/bin/env bash
# make_trees.sh PROGRAMS KEY OUT: makes the sample trees of update/PACKAGES.md anew, with the tools in PROGRAMS.
set -euo pipefail
programs=$1 key=$2 out=$3
descriptions=$(dirname "$0")
work=$out/work

# publish MONTH DESCRIPTION: packs what lies in $work/files, and empties that folder.
publish() {
    "$programs/packagemaker" "$out/$1/ver3" "$2" "$work/files" --key "$key"
    rm -r "$work/files"/*
}

# city MONTH NAME TITLE DATE [OPTION...]
city() {
    "$programs/samplecity" "$work/files/$2.jqdat" --size town "${@:5}"
    sed "s/@NAME@/$2/; s/@TITLE@/$3/; s/@DATE@/$4/" "$descriptions/City.xml" >"$work/City.xml"
    publish "$1" "$work/City.xml"
}

rm -rf "${out:?}"/{1,2,3,work}
mkdir -p "$work/files"

for name in Walks Photos Maintenance; do
    mkdir "$work/files/$name"
    echo "The sample package $name." >"$work/files/$name/readme.txt"
    publish 1 "$descriptions/$name.xml"
done
city 1 Sosnovka Сосновка 01.12.2011 --seed 2 --name Сосновка
city 1 Olkhovets Ольховец 01.12.2011

cp -r "$out/1" "$out/2"
city 2 Olkhovets Ольховец 02.01.2012 --months 1

cp -r "$out/2" "$out/3"
city 3 Olkhovets Ольховец 03.02.2012 --months 2

rm -r "$work"
