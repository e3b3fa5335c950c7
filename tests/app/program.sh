#!/bin/bash
# The whole program as a person starts it, without a display: program.sh PROGRAM
set -u
program=$(realpath "$1")
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder"
failed=0

expect() {  # STATUS OPTIONS...
  local wanted=$1 status=0
  shift
  "$program" "$@" >out 2>err || status=$?
  [ "$status" = "$wanted" ] && return
  echo "status $status instead of $wanted: $*"
  cat out err
  failed=1
}
check() {  # WHAT COMMAND...
  local what=$1
  shift
  "$@" && return
  echo "failed: $what"
  failed=1
}

printf '0.2 press 0.5 0.1\n0.3 release 0.5 0.1\n' >touches.txt
run=(--offscreen --level Dev/Sandbox --size 270x480 --seed 7 --seconds 1.5 --script touches.txt --data saved)
expect 0 "${run[@]}" --picture 0:first.png --picture 1.4:late.png --record heard.wav --log run.log
check "the pictures are there" test -s first.png -a -s late.png
check "something was heard or silence written" test -s heard.wav
check "the log is there" test -e run.log
check "the scene moves" bash -c '! cmp -s first.png late.png'
rm -r saved
expect 0 "${run[@]}" --picture 1.4:again.png
check "a run with a seed happens again" cmp late.png again.png

expect 0 --offscreen --level Dev/Sandbox --seconds 0.1 --picture 0.1:end.png --picture 9:never.png
check "the last moment has its picture" test -s end.png
check "later ones leave no file" test ! -e never.png

# What can't be written is said, and nothing that has its name is lost.
mkfifo pipe
expect 2 --offscreen --level Dev/Sandbox --seconds 0.1 --picture 0.1:pipe
check "a pipe stays" test -p pipe
expect 2 --offscreen --level Dev/Sandbox --seconds 0.1 --picture 0.1:/dev/full
ln -s behind.png link.png
expect 0 --offscreen --level Dev/Sandbox --seconds 0.1 --picture 0.1:link.png
check "a link stays, and leads to the picture" test -h link.png -a -s behind.png

# Interrupted, a run ends as any other does.
mkdir passing
TMPDIR=$PWD/passing "$program" "${run[@]:0:5}" --seconds 1000000 --record cut.wav >out 2>err &
for _ in $(seq 100); do [ "$(stat -c %s cut.wav 2>/dev/null || echo 0)" -gt 100000 ] && break; sleep 0.1; done
kill -TERM $!
wait $!
check "it was ended by that signal: $?" test $? = 143
check "no saved data stays behind" test -z "$(ls passing)"
check "what was heard has its length" test "$(od -An -t u4 -j 40 -N 4 cut.wav)" -gt 100000
rm cut.wav

expect 0 --offscreen --seconds 0.2 --events --log game.log
check "the game begins" grep -q "^Event LevelStart" game.log

# Six times a hum ends with its level; the retry button itself is less steep. Here the sound device writes down what it would play.
cat >hum.json <<'X'
{ "name": "Hum", "template": "Levels/Dev/Game",
  "children": [ { "AudioSource": { "clip": "Sounds/Voices/Man/Muffled2", "playOnEnable": true, "loop": true } } ] }
X
for t in 5 7 9 11 13 15; do printf '%s press 0.895 0.945\n%s release 0.895 0.945\n' "$((t / 10)).$((t % 10))" "$((t / 10)).$((t % 10))5"; done >retries.txt
printf '[wave]\nfile = device.wav\n' >device.conf
# The window's driver leaves some bytes behind, which are no leak of ours.
ASAN_OPTIONS=detect_leaks=0 SDL_VIDEODRIVER=offscreen ALSOFT_DRIVERS=wave ALSOFT_CONF=device.conf expect 0 --level hum.json --size 270x480 --script retries.txt --seconds 2
check "the retry button was pressed" test "$(grep -c "Destroying previous level" out)" = 6
steepest=$(od -An -v -t f4 -w8 -j 68 device.wav |
  awk 'NR > 1 && ($1 - last) ^ 2 > most { most = ($1 - last) ^ 2 } { last = $1 } END { print sqrt(most) }')
check "sounds end without a click: $steepest" awk "BEGIN { exit !($steepest > 0.005 && $steepest < 0.07) }"

expect 1 --offscreen --level Dev/Sandbox --until-clear --seconds 0.1
echo '{ "name": "Cut off", "children": [' >broken.json
echo kept >old.log
for wrong in "--level nowhere --log old.log" "--notch 900,100" "--level Dev/Sandbox --log pipe/none" "--unknown" "--level nowhere" "--level broken.json" "--script missing.txt" "--size 5" "--log no/such/folder.log"; do
  expect 2 --offscreen --seconds 0.1 $wrong
  check "one line says what is wrong with $wrong" test "$(wc -l <err)" = 1
done
check "what isn't played empties no log" grep -q kept old.log
exit $failed
