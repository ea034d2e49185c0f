# check_includes.sh FOLDER...: fails when a source names a header by a path that leads round the rule of Folders.cmake.
if grep -rnE --include='*.h' --include='*.cpp' '^\s*#\s*include\s*["<](/|[^">]*\.\./)' "$@"; then
    echo 'error: name a header by its path from the top of the tree, without ".."' >&2
    exit 1
fi
