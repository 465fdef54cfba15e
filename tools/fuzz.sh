#!/usr/bin/env bash
# fuzz.sh <seconds> <name>: runs one fuzzer. What it learns and what it finds stays in .cache/fuzz/<name>, and is
# tried first the next time, together with the seeds in fuzz/<name>. fuzz/<name>.dict may name useful pieces.
# Seeds that are C# are compiled first.
set -euo pipefail

seconds=$1 name=$2
kept=.cache/fuzz/$name
mkdir -p "$kept/corpus" "$kept/findings"
inputs=("$kept/corpus" "$kept/findings")
if compgen -G "fuzz/$name/*.cs" >/dev/null; then
  for source in "fuzz/$name"/*.cs; do
    mcs -nologo -langversion:7.2 -optimize+ -warn:0 -out:"$kept/corpus/$(basename "$source" .cs).exe" "$source"
  done
elif [[ -d fuzz/$name ]]; then
  inputs+=("fuzz/$name")
fi
[[ ! -f fuzz/$name.dict ]] || inputs+=("-dict=fuzz/$name.dict")

if "build/dev/bin/${name}_fuzzer" -max_total_time="$seconds" -timeout=10 -artifact_prefix="$kept/findings/" \
  "${inputs[@]}" >"$kept/log" 2>&1; then
  printf '%-24s %s\n' "$name" "$(tail -1 "$kept/log")"
else
  printf '%-24s BROKEN\n' "$name"
  grep -aA 9 -m 1 -E 'ERROR|runtime error' "$kept/log" || true
  grep -ao 'Test unit written to .*' "$kept/log" || true
  echo "All of it is in $kept/log"
  exit 1
fi
