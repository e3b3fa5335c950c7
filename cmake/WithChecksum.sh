#!/bin/sh
# Compiles by "cmake -E env …", and leaves the checksum of a precompiled header beside it. ccache would else read the
# whole header again for every source that uses it.
"$@" || exit
cmake=$1
while [ $# -gt 1 ]; do
  [ "$1" = -o ] && made=$2
  shift
done
case $made in
  *.gch | *.pch) "$cmake" -E sha1sum "$made" | cut -d ' ' -f 1 >"$made.sum" ;;
esac
