#!/bin/bash
# Who watches a run changes nothing in it, and tells what can't be right: observe.sh OBSERVE GAME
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

cat >buried.json <<'X'
{ "name": "Buried", "template": "Levels/Dev/Game",
  "children": [ { "name": "Miner", "template": "People/Man", "position": [0, -3, -2], "RagdollWalker": { "gait": "Idle" } } ] }
X
"$observe" --level buried.json --folder . >said && { echo "it finds nothing wrong with somebody below the ground"; failed=1; }
grep -q '^low .* Miner .*: ./play .*--picture' said || { cat said; failed=1; }
exit $failed
