#!/usr/bin/env bash
# play.sh BUILD WORK [GAME] [options]: packs the samples, serves them, and starts the app on them; or, on its own, the game
# in the folder GAME. BUILD is a folder with programs, WORK one for what is made. The options are the app's. With --pack the
# samples are only packed.
set -euo pipefail

root=$(dirname "$(dirname "$(readlink -f "$0")")")
build=$(readlink -f "$1") work=$(mkdir -p "$2" && readlink -f "$2") game=
shift 2
[[ ${1--} == -* ]] || { game=$(readlink -m "$1") && shift; }

pack() {
  "$build/bin/nimbra-packer" "$1" "$2" --reference "$build/Nimbra.Reference.dll" --package "$work/plain/app.apk" \
    --with "$root/content/hotfix" --project sample
}

# Puts a packed game into an app package as the one that the app begins with. Its revision has to be newer than that of
# the copy which the app made at an earlier start. A game on its own speaks the language of this machine.
ship() {
  local folder=$1 package=$2 assets=$work/shipped/assets locale=${LC_ALL:-${LC_MESSAGES:-${LANG-}}}
  rm -rf "$work/shipped" "$package"
  mkdir -p "$assets" "${package%/*}"
  cp -r "$folder" "$assets/app-launch"
  sed -i "s/\"revision\":\"[^\"]*\"/\"revision\":\"$(date +%s)\"/" "$assets/app-launch/app.version.json"
  [[ -z ${3-} ]] || printf '[app]\nproject_code = x\ncode_name = %s\nversion = 1.0\nsupported_languages = %s\n' \
    "$3" "${locale%%[_.@]*}" >"$assets/corla.cfg"
  cp "$work/plain/app.apk" "$work/shipped/app.apk"
  (cd "$work/shipped" && zip -qrDn .mp4:.webm app.apk assets)
  mv "$work/shipped/app.apk" "$package"
  rm -r "$work/shipped"
}

# Whether nothing changed since this file was made.
is_current() {
  [[ -e $1 && -z $(find "$root/content" "$work/plain/app.apk" -newer "$1" -print -quit) ]]
}

# Runs a function that makes something in WORK, once no other of these scripts does.
alone() {
  flock 9
  "$@"
} 9<"$work"

pack_game() {
  packed=$(pack "$game" "$work/games")
  id=${packed##*/}
  [[ $id != app-launch ]] || id=main  # a game called "main" lies where the shelf does
  place=$work/played/$id
  package=$place/app.apk
  ship "$packed" "$package" "$id"
}

pack_shelf() {
  ! is_current "$package" || return 0
  rm -rf "$work/main"
  ship "$(pack "$root/content/samples/main" "$work/main")" "$package"
}

pack_games() {
  ! is_current "$work/offered" || return 0
  rm -rf "$work/offer"
  export -f pack
  export root build work
  find "$root/content/samples" -mindepth 1 -maxdepth 1 -type d ! -name main -print0 |
    xargs -0 -P "$(nproc)" -I{} bash -c 'pack "$1" "$work/offer"' pack {} >/dev/null
  touch "$work/offered"
}

# Offers the samples, unless the caller knows another server, and ends that with this script.
serve() {
  [[ -z ${NIMBRA_PACKAGE_SERVER-} ]] || return 0
  alone pack_games
  exec {answers}< <(exec /usr/bin/python3 "$root/tools/serve.py" "$work/offer" "$@" 2>"$work/server.log")
  trap "kill $!" EXIT
  read -r -u "$answers" NIMBRA_PACKAGE_SERVER
  export NIMBRA_PACKAGE_SERVER
}

is_watched() {
  [[ ${DISPLAY-}${WAYLAND_DISPLAY-} || " $* " == *" --frames "* || " $* " == *" --script "* ]]
}

# Plays by itself, from the begin, and takes pictures.
tour() {
  local pictures=$place/tour kind=tour
  [[ ! $game && -z ${NIMBRA_PACKAGE_SERVER-} ]] || kind=game-tour  # which needs none of the samples
  echo "There is no display, so the app plays a short tour by itself."
  rm -rf "$pictures"
  mkdir -p "$pictures"
  [[ $game ]] || serve "$pictures/2-download.png"
  sed "s|^screenshot |&$pictures/|" "$root/tools/$kind.script" >"$pictures/script"
  "$build/bin/nimbra-app" --package "$package" --data "$pictures/data" --script "$pictures/script" "$@" >"$place/app.log" 2>"$place/errors.log" ||
    { cat "$place/app.log" "$place/errors.log" && return 1; }
  sed '/NullReferenceException: test$/,/^--- End StackTrace/d' "$place/errors.log" >&2  # the crash reporter tries itself
  ls "$pictures"/*.png
}

[[ " $* " != *" --help "* ]] || exec "$build/bin/nimbra-app" --help
(cd "$root" && tools/package.sh "$build" "$work/plain/app.apk")
if [[ $game ]]; then
  alone pack_game
  data=${XDG_DATA_HOME:-$HOME/.local/share}/nimbra-games/$id
else
  place=$work
  package=$work/samples/app.apk
  alone pack_shelf
  if [[ " $* " == *" --pack "* ]]; then
    alone pack_games
    exit
  fi
  data=${XDG_DATA_HOME:-$HOME/.local/share}/nimbra
fi
if ! is_watched "$@"; then
  tour "$@"
else
  [[ $game ]] || serve
  "$build/bin/nimbra-app" --package "$package" --data "$data" "$@"
fi
