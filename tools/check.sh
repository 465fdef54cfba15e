#!/usr/bin/env bash
# check.sh [commit]: looks whether every C++ source is laid out as clang-format does it, and runs the checks of
# .clang-tidy on the sources changed since that commit: by default since this branch left main, on main the last ten.
set -uo pipefail

git() { command git -c safe.directory='*' "$@"; }
since=${1-}
if [[ ! $since ]]; then
  since=$(git merge-base HEAD origin/main 2>/dev/null || git merge-base HEAD main 2>/dev/null)
  [[ $since != "$(git rev-parse HEAD)" ]] || since=$(git rev-list -11 --first-parent HEAD | tail -1)
fi

failed=0
find src tests bench fuzz \( -name '*.h' -o -name '*.cpp' \) -print0 |
  xargs -0 -P "$(nproc)" -n 40 clang-format-19 --dry-run --Werror || failed=1
((failed == 0)) || echo "Laid out wrongly: ./nimbra format mends it."

sources=('src/*.cpp' 'tests/*.cpp')
changed=$(git diff --name-only --diff-filter=d "$since" -- "${sources[@]}" &&
  git ls-files --others --exclude-standard -- "${sources[@]}") || exit
echo "Checking $(wc -w <<<"$changed") sources changed since ${since:0:12}"
[[ ! $changed ]] || xargs -P "$(nproc)" -n 1 clang-tidy-19 -p build/check --quiet <<<"$changed" 2>/dev/null || failed=1
exit $failed
