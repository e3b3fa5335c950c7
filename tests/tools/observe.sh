#!/bin/bash
# Who watches a run changes nothing in it: observe.sh OBSERVE GAME
set -u
observe=$1 game=$2 here=$(dirname "$(realpath "$0")")
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder" || exit 1
failed=0

for level in Level_018_IceCreamQueue Level_064_MovingStreet; do  # with ice, and a bundle that is hit again
  run=(--level "$level" --seed 1 --script "$here/../levels/$level.txt")
  "$observe" "${run[@]}" --element Plain --picture 8:watched.png >said
  "$game" --offscreen --size 405x720 "${run[@]}" --seconds 8.1 --picture 8:alone.png >/dev/null
  cmp watched.png alone.png && continue
  cat said
  failed=1
done
exit $failed
