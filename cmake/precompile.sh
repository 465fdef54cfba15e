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
{
  echo "${@//"$root"/}"
  "$1" --version
  tr -s ' \\' '\n' <"$dependencies" | grep '^/' | xargs cat
} | sha256sum >"$output.sum"
