#!/bin/bash
# Draws docs/pictures/props.png, all props with their names: props.sh SHEET, the program that tools/sheet makes.
# It needs ImageMagick.
set -eu
[ $# = 1 ] || { sed -n '2,3s/^# //p' "$0"; exit 2; }
export program=$1
sheet=$(realpath "$(dirname "$0")/../../docs/pictures/props.png")
export scratch; scratch=$(mktemp -d)
trap 'rm -r "$scratch"' EXIT
cd "$(dirname "$0")/../../assets"

draw() {
  "$program" --person "$1" --fit --wide 1 --high 1.1 --lift 0.1 --pixels 110 --seconds 0 --out "$scratch/$(basename "$1").png" >/dev/null 2>&1 || true
  [ "$(identify -format %k "$scratch/$(basename "$1").png")" -gt 60 ] || rm "$scratch/$(basename "$1").png"  # nothing to see
}
export -f draw
ls Props/*.json | sed 's/.json$//' | xargs -P 4 -I{} bash -c 'draw {}'
font=/usr/share/fonts/truetype/motoya-l-maruberi/MTLmr3m.ttf  # the game's own
montage -label '%t' -font $font -pointsize 10 "$scratch"/*.png -tile 11x -geometry +3+3 -background white "$scratch/all.miff"
convert "$scratch/all.miff" -colors 200 -strip -define png:compression-level=9 "PNG8:$sheet"
