# Shared by ./run and ./check: installs what is missing and builds. Source it from the repository's root.

# show_help_if_asked SCRIPT ARGS...: the comment at the top of a script is its help.
show_help_if_asked()
{
    case ${2-} in
    -h | --help)
        sed -n '/^set /q; s/^# //p' "$1"
        exit
        ;;
    esac
}

install_packages()
{
    local wanted missing
    wanted=$(grep -v '^#' tools/packages.txt)
    # dpkg-query names unknown packages on standard error; only "installed" counts.
    missing=$(comm -23 <(sort <<<"$wanted") \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -z "$missing" ] && return

    echo "Installing:" $missing
    # Debian has no sudo when root was given a password; then su asks for it.
    local as_root=(su - -c)
    ! command -v sudo >/dev/null || as_root=(sudo sh -c)
    [ "$(id -u)" != 0 ] || as_root=(sh -c)
    "${as_root[@]}" "apt-get update -qq && DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends $(echo $missing) >/dev/null"
}

# build PRESET [TARGET]: configures once, then builds what changed into build/PRESET.
build()
{
    install_packages
    if [ ! -f "build/$1/build.ninja" ]; then
        cmake --preset "$1" ${CI:+-DCMAKE_COMPILE_WARNING_AS_ERROR=ON} >/dev/null
    fi
    # What one checkout has compiled serves all others on this machine.
    CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 cmake --build --preset "$1" ${2:+--target "$2"}
}
