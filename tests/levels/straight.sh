#!/bin/bash
# Who draws nothing but level strokes of half the screen's width, at changing heights, gets through: straight.sh PROGRAM
# The first five levels together take at most thirty throws, and so does every other where all targets stand on the ground.
# Most take no more than five.
set -u
export program; program=$(realpath "$1")
cd "$(dirname "$0")" || exit 1
scratch=$(mktemp -d)
trap 'rm -r "$scratch"' EXIT
export scratch
raised='MovingStreet|Ankles|BeachBalls|EatYourGreens|Dentist|Gulls|HideAndSeek|HeIsStuffed|Demolition|NewSigning'  # where somebody stands on something

draw() {  # FILE HIGHEST LEFT…: where the strokes begin, in turn
  awk -v highest="$2" -v lefts="${*:3}" 'BEGIN {
    count = split(lefts, left, " ")
    for (i = 0; i < 30; i++)
      for (k = 0; k <= 4; k++)
        printf "%.2f %s %.3f %.3f\n", 1 + i * 1.5 + k * 0.05, k == 0 ? "press" : k < 4 ? "drag" : "release",
               left[i % count + 1] + k / 8, 0.24 + (highest - 0.24) * ((i * 0.618) % 1)
  }' >"$scratch/$1"
}
draw middle 0.46 0.25
draw everywhere 0.46 0.25 0.05 0.45
draw far 0.58 0.25
draw high 0.72 0.25 0.05 0.45
draw sky 0.58 0.25 0.05 0.45

play() {
  local throws touches=$scratch/middle
  case $1 in
    *GymBarbells | *OfficeSurprise | *TrashAlley | *RushHour | *TheLaw | *SecondOfJanuary | *ReadingRoom | *DoNotLean | \
      *WetPaint | *Strike | *HouseRules | *QualityControl | *Belt4 | *AlarmNight | *BronzeHorse | *SkippingTown | *WaxMuseum)
      touches=$scratch/everywhere ;;                            # one stands at the edge
    *ReplacementService | *NoAccidents | *LastBargain | *HeadBalls | *LightBreeze | *Limbo | *WaterTower)
      touches=$scratch/everywhere ;;                            # something stands in the middle
    *StuntYard) touches=$scratch/far ;;                         # one stands at the back
    *StillWarm | *PlazaStatue) touches=$scratch/sky ;;          # one comes by wire, or has a plinth of his own
    *CircusNet | *Wedding | *NightMuseum) touches=$scratch/high ;;  # one hangs from a trapeze, a chandelier, a rope
  esac
  throws=$("$program" --offscreen --size 270x480 --level "$1" --script "$touches" --seed "$2" --until-clear --seconds 47 --events 2>&1 |
    grep -o 'outcome=clear .* throws=[0-9]*' | grep -o '[0-9]*$')
  echo "$1 $2 ${throws:-31}"
}
export -f play

for level in Level_*.txt; do
  case $level in *RooftopPigeons* | *StreetParty* | *ConstructionBeam* | *LightBulb*) continue ;; esac  # somebody is higher up
  echo "${level%.txt}" 1; echo "${level%.txt}" 2
done | grep -vE "$raised" | xargs -P "$(nproc)" -L 1 bash -c 'play "$@"' play | sort | awk '
  { if ($1 < "Level_006") first[$2] += $3 }
  $3 <= 5 { quick++ }
  $3 > 30 { print $1 " with seed " $2 " isn\x27t cleared"; failed = 1 }
  END {
    if (NR == 0) { print "nothing was played"; failed = 1 }
    if (quick * 2 < NR) { print "only " quick " of " NR " runs take five throws or less"; failed = 1 }
    for (seed in first) if (first[seed] > 30) { print "the first five take " first[seed] " throws with seed " seed; failed = 1 }
    exit failed
  }'
