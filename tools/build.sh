# Shared by ./check and ./play: installs what is missing, configures, builds. Sourced, not run.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '\033[1m%s\033[0m\n' "$*" >&2; }
fail() { printf '%s\n' "$*" >&2; exit 1; }

install_packages() {
    local missing
    missing=$(grep -v '^#' packages.txt | while read -r package; do
        [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || echo "$package"
    done)
    [ -n "$missing" ] || return 0
    say "Installing Debian packages:" $missing
    local root=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "These packages need an administrator: apt-get install" $missing
        [ -t 0 ] && root=(sudo) || root=(sudo -n)
        "${root[@]}" true || fail "sudo was refused. Ask an administrator for: apt-get install" $missing
    fi
    local apt=("${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -y -q -o DPkg::Lock::Timeout=600)
    "${apt[@]}" update >&2 || fail "The package lists could not be read. Is there a network? Try again later."
    "${apt[@]}" install --no-install-recommends $missing >&2 ||
        fail "The installation failed; what apt-get says above tells why. Then run this again."
}

configure() {
    local preset=$1
    [ -f "build/$preset/build.ninja" ] || say "Configuring ($preset)"
    cmake --preset "$preset" >"build-$preset.log" 2>&1 ||
        { cat "build-$preset.log" >&2; rm -f "build-$preset.log"; fail "CMake could not configure the project; see above."; }
    rm -f "build-$preset.log"
}

# build PRESET TARGET...: what has been configured
build() {
    local preset=$1
    shift
    say "Building ($preset)"
    cmake --build --preset "$preset" --target "$@" >&2 || fail "The build failed; the first error above tells where."
}
