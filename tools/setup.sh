# Shared by ./run and ./check: installs what is missing and builds. Source it from the repository's root.

install_packages()
{
    local wanted missing
    wanted=$(grep -v '^#' tools/packages.txt)
    # dpkg-query names unknown packages on standard error; only "installed" counts.
    missing=$(comm -23 <(sort <<<"$wanted") \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -z "$missing" ] && return

    echo "Installing:" $missing
    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

# build PRESET: configures once, then builds what changed into build/PRESET.
build()
{
    install_packages
    if [ ! -f "build/$1/build.ninja" ]; then
        cmake --preset "$1" ${CI:+-DCMAKE_COMPILE_WARNING_AS_ERROR=ON} >/dev/null
    fi
    # What one checkout has compiled serves all others on this machine.
    CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 cmake --build --preset "$1"
}
