#!/usr/bin/env bash
# fresh_machine.sh <folder> <verb> [arguments]...
#
# Runs ./nimbra <verb> where nothing is installed: on a new, minimal Debian 12 that lives in <folder>. A folder from an
# earlier call is used as it was left, and shows what a second run does. Needs root and mmdebstrap; packages come from
# this machine's apt cache where it has them.
set -euo pipefail
(($# > 1)) || { sed -n '2,/^[^#]/s/^# \?//p' "$0"; exit 2; }

folder=$(realpath "$1")
checkout=$(realpath "$(dirname "$0")/..")
[[ -e $folder/etc/debian_version ]] || mmdebstrap --mode=root --variant=minbase bookworm "$folder"

mkdir -p "$folder/nimbra"
tar -C "$checkout" --exclude=./.git --exclude=./.cache --exclude=./build -c . | tar -C "$folder/nimbra" -x

# All mounts and processes are gone when the command ends.
export folder
exec unshare --mount --pid --fork --kill-child bash -euc '
  mount -t proc proc "$folder/proc"
  mount --rbind /dev "$folder/dev"
  mount --bind /var/cache/apt/archives "$folder/var/cache/apt/archives"
  exec chroot "$folder" env -i HOME=/root PATH=/usr/sbin:/usr/bin:/sbin:/bin TERM="${TERM-dumb}" \
    ${CMAKE_BUILD_PARALLEL_LEVEL+CMAKE_BUILD_PARALLEL_LEVEL="$CMAKE_BUILD_PARALLEL_LEVEL"} \
    /nimbra/nimbra "$@"' bash "${@:2}"
