#!/bin/bash
# Clears every level of the game as a person would: play.sh PROGRAM
# LEVEL.txt holds the strokes for one of them. Each is played with two seeds.
set -u
export program; program=$(realpath "$1")
cd "$(dirname "$0")"
levels=$(grep -o 'Levels/[^"]*' ../../assets/LevelTables/LT_cpi.json)
[ -n "$levels" ] || { echo "the game has no levels"; exit 1; }

play() {
  local level=$1 seed=$2 out problems=
  out=$("$program" --offscreen --size 270x480 --level "$level" --script "$level.txt" --seed "$seed" --until-clear --seconds 25 2>&1) ||
    problems="isn't cleared; "
  problems+=$(grep -E '^(warning|error|exception): ' <<<"$out")
  [ -z "$problems" ] && return
  echo "$level with seed $seed: $problems"
  tail -n 5 <<<"$out"
  return 1
}
export -f play

for level in $levels; do echo "${level#Levels/}" 1; echo "${level#Levels/}" 2; done |
  xargs -P "$(nproc)" -L 1 bash -c 'play "$@"' play
