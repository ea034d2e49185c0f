# check_layers.sh FOLDER LAYER...: fails when a source in one of FOLDER's sub-folders, lowest first, includes a header
# from a later one, or when a sub-folder has no place among them.
folder=$1
shift
for each in "$folder"/*/; do
    each=$(basename "$each")
    case " $* " in
        *" $each "*) ;;
        *) echo "error: give $folder/$each its place in $folder/CMakeLists.txt" >&2; exit 1 ;;
    esac
done
grep -roE --include='*.h' --include='*.cpp' "^\s*#\s*include\s*\"$folder/[^/\"]+/[^\"]+" "$folder" |
    awk -v folder="$folder/" -v layers="$*" '
        function place_of(path) { # 0 for what lies directly in the folder
            path = substr(path, length(folder) + 1)
            return path ~ "/" ? places[substr(path, 1, index(path, "/") - 1)] : 0
        }
        BEGIN { for (count = split(layers, names, " "); count; --count) places[names[count]] = count }
        {
            source = substr($0, 1, index($0, ":") - 1)
            header = substr($0, index($0, "\"") + 1)
            if (place_of(header) > place_of(source)) {
                print "error: " source " lies below " header ", and may not include it" > "/dev/stderr"
                failed = 1
            }
        }
        END { exit failed }'
