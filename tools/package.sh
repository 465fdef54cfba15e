#!/usr/bin/env bash
# package.sh BUILD PACKAGE: makes the app package of what lies in content, with its built-in assets as the packer makes
# them. BUILD is a folder with programs. Nothing happens when the package is newer than all of that.
set -euo pipefail

build=$1 package=$2 folder=${2%/*}/new
mkdir -p "${package%/*}"
exec 9<"${package%/*}"
flock 9  # somebody else may be making it
[[ ! -e $package || $(find content "$build/bin/nimbra-packer" -newer "$package" -print -quit) ]] || exit 0
rm -rf "$folder" "$package"
mkdir -p "$folder/assets"
cp -r content/* "$folder/assets"
rm -rf "$folder"/assets/{samples,builtin,hotfix}
"$build/bin/nimbra-packer" --built-in content/builtin "$folder/assets/builtin" >/dev/null
(cd "$folder" && zip -qrDn .mp4:.webm "../${package##*/}" assets -x '*/.*')
rm -r "$folder"
