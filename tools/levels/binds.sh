#!/bin/bash
# Draws docs/pictures/binds.png, twelve people who are tied up in twelve ways: binds.sh PROGRAM
# It needs ImageMagick.
set -eu
[ $# = 1 ] || { sed -n '2,3s/^# //p' "$0"; exit 2; }
program=$1 sheet=$(dirname "$0")/../../docs/pictures/binds.png
scratch=$(mktemp -d)
trap 'rm -r "$scratch"' EXIT

# Level, seed, the stroke from X Y to X Y, the moment, and what is cut out: width, and its middle from the upper left.
draw() {
  local name=$1 level=$2 seed=$3 x1=$4 y1=$5 x2=$6 y2=$7 moment=$8 width=$9 x=${10} y=${11}
  printf '0.5 press %s %s\n0.6 drag %s %s\n0.7 release %s %s\n' "$x1" "$y1" "$x2" "$y2" "$x2" "$y2" >"$scratch/$name.txt"
  "$program" --offscreen --size 1080x1920 --level "$level" --seed "$seed" --script "$scratch/$name.txt" --seconds "$(bc <<<"$moment + 0.1")" \
    --picture "$moment:$scratch/$name.png" >/dev/null
  convert "$scratch/$name.png" -crop "${width}x$((width * 11 / 10))+$((x - width / 2))+$((y - width * 11 / 20))" +repage -resize 290 "$scratch/$name.png"
}

draw chest   Dev/Bind   2  0.05 0.36  0.35 0.36  2.2  400  220 1140
draw shins   Dev/Parts  3  0.55 0.24  0.90 0.24  2.3  540  790 1200
draw arm     Dev/Parts  2  0.10 0.33  0.45 0.33  2.2  480  380 1140
draw head    Dev/Parts  3  0.80 0.475 1.00 0.475 2.4  330  900 1080
draw above   Dev/Loop   5  0.50 0.60  0.50 0.15  2.2  540  540 1130
draw lying   Dev/Poses  1  0.45 0.37  0.45 0.20  2.4  410  460 1240
draw curled  Dev/Poses  5  0.52 0.32  0.52 0.06  2.1  500  500 1470
draw two     Dev/Bundle 2  0.25 0.33  0.60 0.33  2.1  480  450 1140
draw barbell Dev/Held   2  0.30 0.24  0.75 0.24  2.6  480  510 1390
draw mask    Dev/Worn   1  0.30 0.33  0.70 0.33  2.0  540  540 1100
draw wig     Dev/Worn   1  0.10 0.33  0.40 0.33  1.7  440  270 1110
draw fall    Dev/Fall  17  0.30 0.52  0.70 0.52  4.3  440  410 1270

cd "$scratch"
montage chest.png shins.png arm.png head.png above.png lying.png curled.png two.png barbell.png mask.png wig.png fall.png \
  -tile 4x -geometry +4+4 -background white -strip -define png:compression-level=9 sheet.png
cd - >/dev/null
cp "$scratch/sheet.png" "$sheet"
