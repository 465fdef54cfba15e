#!/usr/bin/env bash
# start_test.sh <program>: starts the app twice on one data folder, the second time with damaged settings, and then beside a
# native shell that follows a script. The package has no sub-app to launch.
set -euo pipefail

app=$1 folder=$(mktemp -d)
export DISPLAY= WAYLAND_DISPLAY=  # no windows on the screen of whoever runs this
trap 'rm -rf "$folder"' EXIT

printf '%s\n' leak:libdbus leak:libfontconfig leak:ld-linux >"$folder/leaks"
export LSAN_OPTIONS=suppressions=$folder/leaks:print_suppressions=0

ln -s "$PWD/content" "$folder/assets"
(cd "$folder" && zip -qr base.apk assets)
start() { "$app" --package "$folder/base.apk" --data "$folder/data" --frames 150 2>&1 | tee -a "$folder/log"; }
expect() { grep -qx "$1" "$folder/log" || { cat "$folder/log"; echo "No line '$1'"; exit 1; }; }

start >/dev/null
expect '当前启动器全称:App.Launcher.BundleLaunchProcedure'
if grep 'without a window' "$folder/log"; then exit 1; fi  # nobody misses one
echo '{"starts":' >"$folder/data/appdata/.nimbra.kmsf"
rm "$folder/log"
start >/dev/null
expect '当前启动器全称:App.Launcher.BundleLaunchProcedure'

is_passed() { grep -q '"call":"recordEvent","arguments":\["NIMBRA_STARTUP","25"\]' "$folder/calls"; }
# The shell speaks Japanese, and somebody passes a gate that nobody has shown. A busy machine takes longer to start.
for seconds in 1 10 60; do
  printf '%s\n' 'reply getLanguage ja' "wait $seconds" 'send VERIFY_CALLBACK 1' quit >"$folder/script"
  "$app" --package "$folder/base.apk" --data "$folder/data" --script "$folder/script" --shell-log "$folder/calls" >"$folder/log" 2>&1
  ! is_passed || break
done
expect 'native lang: ja'
is_passed

# Somebody plays, on a display that isn't there. As on tablets, the process has been started by another program than the
# app's own, and yet the app has to find its libraries.
# The search for leaks takes the loader's own memory for some then.
loader=$(ldd "$app" | grep -o '/[^ ]*/ld-linux[^ ]*')
cat >"$folder/script" <<'END'
tap 20 30
drag 0 0 to 100 50
key A
pause 0.1
screenshot shot.png
quit
END
(cd "$folder" && DISPLAY=:none ASAN_OPTIONS=detect_leaks=0 "$loader" "$app" --package base.apk --data data --script script --size 320x200 >log 2>&1)
grep -q 'The app runs without a window. .*available' "$folder/log"
[[ $(od -An -tu4 --endian=big -j16 -N8 "$folder/shot.png" | xargs) == '320 200' ]]

# A script that can't come to its end is a failure, whatever the app makes of it. What its last line does may end the app.
printf '%s\n' 'wait 0.1' 'wait 60' 'key A' >"$folder/script"
play() { "$app" --package "$folder/base.apk" --data "$folder/data" --script "$folder/script" --frames 20 >"$folder/log" 2>&1; }
if play; then exit 1; fi
grep -q 'script:2: The app has ended before this was done.' "$folder/log"
echo 'key A' >"$folder/script"
play

echo 'sing a song' >"$folder/script"
if "$app" --package "$folder/base.apk" --script "$folder/script" >"$folder/log" 2>&1; then exit 1; fi
grep -q "script:1: there is no command 'sing'" "$folder/log"

# Where nothing can be drawn, the app says why and ends.
if MESA_GL_VERSION_OVERRIDE=3.3 MESA_GLES_VERSION_OVERRIDE=3.0 start >"$folder/undrawable"; then exit 1; fi
[[ $(grep -c 'There is neither OpenGL 4.5 nor OpenGL ES 3.1 here' "$folder/undrawable") == 1 ]]
