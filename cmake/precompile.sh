#!/usr/bin/env bash
# precompile.sh <compiler> <arguments>...
#
# Compiles a precompiled header and writes a checksum of all that went into it to <output>.sum. The header itself holds
# the absolute paths of this checkout; ccache reads the checksum instead, so that checkouts share what it keeps.
set -euo pipefail

root=$(dirname "$(dirname "$(readlink -f "$0")")")
"$@"
previous=
for argument in "$@"; do
  case $previous in
    -o) output=$argument ;;
    -MF) dependencies=$argument ;;
  esac
  previous=$argument
done
# The list has make's escapes, which `read` takes away. It begins with the output.
read -d '' -a files <"$dependencies" || true
{
  echo "${@//"$root"/}"
  "$1" --version
  cat "${files[@]:1}"
} | sha256sum >"$output.sum"
