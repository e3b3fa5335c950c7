#!/bin/bash
# All levels side by side, each at its start, in flight and cleared: sheet.sh PROGRAM OUT.png [LEVEL…]
# It needs ImageMagick.
set -eu
[ $# -ge 2 ] || { sed -n '2,3s/^# //p' "$0"; exit 2; }
export program out
program=$(realpath "$1") out=$(realpath "$2")
shift 2
cd "$(dirname "$0")/../../tests/levels"
scratch=$(mktemp -d)
trap 'rm -r "$scratch"' EXIT
export scratch
mkdir "$scratch/moments"

play() {
  local run=("$program" --offscreen --size 270x480 --level "$1" --script "$1.txt" --seed 1) flight clear
  flight=$(awk '$2 == "release" { print $1 + 0.35; exit }' "$1.txt")
  clear=$("${run[@]}" --until-clear --seconds 40 --events 2>&1 | sed -n 's/.*outcome=clear.* play_sec=//p')
  clear=$(awk -v at="${clear:-20}" 'BEGIN { print at + 0.4 }')
  "${run[@]}" --seconds "$(awk -v at="$clear" 'BEGIN { print at + 0.2 }')" --picture "0.7:$scratch/moments/$1-1.png" \
    --picture "$flight:$scratch/moments/$1-2.png" --picture "$clear:$scratch/moments/$1-3.png" >/dev/null 2>&1
  montage "$scratch/moments/$1"-[123].png -tile x1 -geometry +1+1 "$scratch/$1.png"
}
export -f play

levels=("$@")
[ $# -gt 0 ] || levels=(Level_*.txt)
printf '%s\n' "${levels[@]%.txt}" | xargs -P "$(nproc)" -I{} bash -c 'play {}'
montage -font /usr/share/fonts/truetype/motoya-l-maruberi/MTLmr3m.ttf -label '%t' "$scratch"/*.png -tile 4x -geometry +6+6 "$out"
