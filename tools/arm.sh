#!/usr/bin/env bash
# arm.sh FOLDER: builds the app for 64-bit ARM, against Debian's packages for that processor, which it unpacks in FOLDER
# and installs nowhere. FOLDER/run PROGRAM [arguments] then runs what was built, by an emulator.
set -euo pipefail

sources=$(dirname "$(dirname "$(readlink -f "$0")")")
mkdir -p "$1" && cd "$1"
folder=$PWD

packages=$(awk '/^\[/ { wanted = /build/ } /-dev$|^fonts|^libgl1/ && wanted && !/clang/' "$sources/tools/packages.txt")
if [[ ! -e root/packages || $(<root/packages) != "$packages" ]]; then
  rm -rf root
  mmdebstrap --quiet --variant=extract --mode=root --architectures=arm64 \
    --include="libstdc++-12-dev libgmock-dev libgtest-dev $packages" bookworm root
  find root -type l -lname '/*' | while read -r link; do ln -sfnr "root$(readlink "$link")" "$link"; done
  echo "$packages" >root/packages
fi

printf '#!/bin/sh\nexec clang++-19 --target=aarch64-linux-gnu --sysroot="%s/root" "$@"\n' "$folder" >compiler
printf '#!/bin/sh\nexport QEMU_RESERVED_VA=0x1000000000 LIBGL_ALWAYS_SOFTWARE=1\nexec qemu-aarch64-static -L "%s/root" "$@"\n' \
  "$folder" >run
chmod +x compiler run
cat >toolchain.cmake <<END
set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_SYSTEM_PROCESSOR aarch64)
set(CMAKE_LIBRARY_ARCHITECTURE aarch64-linux-gnu)
set(CMAKE_CXX_COMPILER "$folder/compiler")
set(CMAKE_SYSROOT "$folder/root")
set(CMAKE_FIND_ROOT_PATH "$folder/root")
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_PACKAGE ONLY)
set(CMAKE_EXE_LINKER_FLAGS_INIT -fuse-ld=lld)
END
export PKG_CONFIG_SYSROOT_DIR=$folder/root
export PKG_CONFIG_LIBDIR=$(printf "$folder/root/usr/%s/pkgconfig:" lib/aarch64-linux-gnu lib share)
cmake -S "$sources" -B build -G Ninja -DCMAKE_TOOLCHAIN_FILE="$folder/toolchain.cmake" -DCMAKE_BUILD_TYPE=Release \
  -DCCACHE=OFF >/dev/null
cmake --build build --target nimbra-app nimbra-hot
