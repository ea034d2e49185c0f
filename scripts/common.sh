# Steps shared by ./run, ./test, tools/bench/run and what installs. Sourced with the top of the source tree as the current
# folder.

# Whoever builds or packs it, other users run it.
umask 022

step_number=0
# What is being done, for the message of tell_failure.
doing=
# Deleted at the end: one path, or an array of them.
work=

# tell_failure: from now on the script says at its end what it was doing, unless all was done. Then its exit code isn't 0.
tell_failure() {
    trap 'end $?' EXIT
}

end() {
    if [ -n "$work" ]; then rm -rf "${work[@]}"; fi
    if [ "$1" != 0 ] && [ -n "$doing" ]; then echo "$(basename "$0") has FAILED: $doing" >&2; fi
    exit "$1"
}

# step TEXT: announces the next one of $step_count steps.
step() {
    step_number=$((step_number + 1)) doing=$1
    printf '==> [%d/%d] %s\n' "$step_number" "$step_count" "$1"
}

# debian_version: the number of this Debian without its update, as 12, or the name of one that is still being made.
debian_version() {
    sed 's/[./].*//' /etc/debian_version
}

as_root() {
    if [ "$(id -u)" = 0 ]; then
        env "$@"
    elif command -v sudo >/dev/null; then
        sudo env "$@"
    else
        echo 'This needs the rights of root, and there is no sudo. Call "su", and then the same again' >&2
        exit 1
    fi
}

# apt_get ARGUMENT...: asks nothing, and waits for whatever else installs packages.
apt_get() {
    as_root DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=300 "$@"
}

# install_packages LIST...: installs those packages of the list files that are missing, and that no other one provides.
install_packages() {
    local wanted installed missing
    wanted=$(sed 's/#.*//' "$@" | xargs -n 1 | sort -u)
    # Others' programs, as Wine, bring libraries of other architectures.
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Architecture} ${Package}, ${Provides}\n' |
        sed -En "s/ \([^)]*\)//g; s/^installed (all|$(dpkg --print-architecture)) //p" | tr -s ', ' '\n' | sort -u)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | xargs)
    [ -n "$missing" ] || return 0
    echo "Installing: $missing"
    apt_get update || true # it fails as a whole for one bad source, and while another one runs
    apt_get install -y --no-install-recommends $missing
}

# pack_needs PACKAGE...: makes $work/vesk-needs.deb, an empty package that depends on these. Without the second name apt
# would rather remove it than replace an old libcurl.
pack_needs() {
    mkdir -p "$work/vesk-needs/DEBIAN"
    cat >"$work/vesk-needs/DEBIAN/control" <<END
Package: vesk-needs
Version: 1
Architecture: all
Maintainer: Velm <root@localhost>
Depends: $(sed 's/ /, /g; s/\<libcurl4\>/& | &t64/' <<<"$*")
Description: то, без чего не работает программа Velm
 Этот пакет пуст. Он называет пакеты, которые нужны программе в /opt/vesk.
END
    dpkg-deb --root-owner-group --build "$work/vesk-needs" >/dev/null
}

# keep_packages PACKAGE...: installs one that needs these, which are installed. So apt removes none of them as unused, and
# finds what takes their place in the next Debian.
keep_packages() {
    pack_needs "$@"
    if [ "$(dpkg-query -W -f '${Depends}' vesk-needs 2>&1)" = "$(dpkg-deb -f "$work/vesk-needs.deb" Depends)" ]; then
        return
    fi
    chmod a+x "$work" # apt reads it as another user
    # It refuses all while another program's package lacks something. dpkg doesn't, but waits for nobody.
    apt_get install -y "$work/vesk-needs.deb" || as_root dpkg -i "$work/vesk-needs.deb"
}

# build FOLDER FLAVOUR [TARGET...]: configures FOLDER on first use and brings the targets up to date.
build() {
    local folder=$1 flavour=$2
    shift 2
    [ -f "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja -DVESK_FLAVOUR="$flavour" --log-level=WARNING
    ninja -C "$folder" -j "${VESK_JOBS:-$(nproc)}" "$@"
}
