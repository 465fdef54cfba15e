#!/usr/bin/env bash
# start_test.sh <program>: starts the app three times on one data folder, the last time with a damaged save file.
set -euo pipefail

app=$1 folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT

ln -s "$PWD/content" "$folder/assets"
(cd "$folder" && zip -qr base.apk assets)
start() { "$app" --package "$folder/base.apk" --data "$folder/data" --frames 3 2>&1 | tee -a "$folder/log"; }
expect() { grep -qx "$1" "$folder/log" || { cat "$folder/log"; echo "No line '$1'"; exit 1; }; }

start >/dev/null
expect 'Start number 1'
start >/dev/null
expect 'Start number 2'
echo '{"starts":' >"$folder/data/appdata/app.kmsf"
rm "$folder/log"
start >/dev/null
expect 'Start number 1'
