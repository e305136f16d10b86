#!/usr/bin/env bash
# Makes the sample photos and the tune anew.
set -euo pipefail
cd "$(dirname "$0")"
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
g++ -std=c++20 -O2 -o "$work/make_samples" make_samples.cpp
"$work/make_samples" "$work"
for picture in "$work"/*.ppm; do
    ffmpeg -v error -y -i "$picture" -q:v 5 -pix_fmt yuvj420p "$(basename "$picture" .ppm).jpg"
done
ffmpeg -v error -y -i "$work/tune.wav" -c:a libvorbis -q:a 3 tune.ogg
