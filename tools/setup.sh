# What ./play and ./test share: the machine's packages and the build. Sourced by both, from the project's folder.
set -euo pipefail

packages=(
  g++ cmake ninja-build pkg-config ccache mold
  libsdl2-dev libegl-dev libgles-dev libgl1-mesa-dri libpng-dev
  libbullet-dev libopenal-dev libglm-dev libfmt-dev nlohmann-json3-dev
  libfreetype-dev fonts-motoya-l-maruberi fonts-droid-fallback
  libimgui-dev libcurl4-openssl-dev libssl-dev ca-certificates
  libgtest-dev libbenchmark-dev
)

install_packages() {
  local missing
  missing=$(comm -23 <(printf '%s\n' "${packages[@]}" | sort) \
    <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort -u))
  [ -z "$missing" ] && return
  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null; then
      echo "These packages are missing, and only root can install them:"
      echo "  apt-get install" $missing
      exit 1
    fi
    as_root=(sudo)
  fi
  echo "Installing:" $missing
  "${as_root[@]}" apt-get update -qq
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

# build [PROGRAM…]: those, or everything
build() {
  local cache=build/release/CMakeCache.txt
  if ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' $cache 2>/dev/null)" -ef . ]; then  # new, moved or copied
    cmake --preset release --fresh "-DDODUVA_SAVE_SECRET=$(sed -n 's/^DODUVA_SAVE_SECRET:STRING=//p' $cache 2>/dev/null)" >/dev/null
  fi
  cmake --build build/release ${1:+--target "$@"}
}
