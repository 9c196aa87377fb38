# What ./run, ./test, ./bench and ./fuzz share: installing what is missing, and building.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

missing_packages() {
    local installed list package
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}:${Architecture}\n' | sed -n 's/^installed //p')
    for list in "$@"; do
        for package in $(sed 's/#.*//' "$root/packages/$list.txt"); do
            grep -qxF -e "$package:amd64" -e "$package:all" <<<"$installed" || echo "$package"
        done
    done
}

as_root() {
    if [ "$(id -u)" -eq 0 ]; then "$@"; else sudo "$@"; fi
}

# install_packages LIST...
install_packages() {
    if ! command -v dpkg-query >/dev/null; then
        echo "This is no Debian system: what the lists in packages/ name is taken to be installed." >&2
        return
    fi
    local missing
    missing=$(missing_packages "$@" | xargs)
    [ -n "$missing" ] || return 0

    echo "Installing $missing" >&2
    if ! { as_root apt-get update -qq &&
        as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing; } >&2; then
        echo "These packages could not be installed. As root, run:" >&2
        echo "    apt-get update && apt-get install $missing" >&2
        exit 1
    fi
}

# build PRESET [TARGET...]
build() (
    cd "$root"
    [ -f "build/$1/build.ninja" ] || cmake --preset "$1" --log-level=WARNING >/dev/null
    cmake --build "build/$1" --target "${@:2}" >&2
)
