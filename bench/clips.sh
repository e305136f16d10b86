#!/usr/bin/env bash
# How quickly clips become a slideshow, against ffmpeg making a DVD film of the same clips: as phones record them, at
# 17 Mbit/s, or 50 in 4K.
#
#   bench/clips.sh [ALBUM...]        hd 4k mixed many, all by default
#
# One run measures both, since machines differ and are shared; what counts is the ratio.
set -euo pipefail
cd "$(dirname "$0")/.."
slideshow=$PWD/build/release/bin/slideshow
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir "$work/clips"

# clip NAME SIZE RATE SECONDS MBITS: a landscape that moves, with the noise of a camera.
clip()
{
    local photo
    photo=$(find pictoreel/slideshow/samples -name '*.jpg' | sort | sed -n "$((${#1} % 5 + 1))p")
    ffmpeg -v error -loop 1 -r "$3" -i "$photo" -f lavfi -i "sine=frequency=440:sample_rate=48000" -t "$4" \
        -vf "scale=iw*2:-2,scroll=h=0.0005:v=0.0003,scale=${2/x/:},noise=alls=12:allf=t" -c:v libx264 -preset veryfast \
        -b:v "$5M" -maxrate "$5M" -bufsize "$5M" -g "$3" -pix_fmt yuv420p -c:a aac "$work/clips/$1.mp4"
}

measure()
{
    /usr/bin/time -f '%e %M' -o "$work/time" "$@" >"$work/log" 2>&1 || { cat "$work/log"; exit 1; }
    cat "$work/time"
}
frames() { ffprobe -v error -count_packets -select_streams v -show_entries stream=nb_read_packets -of csv=p=0 "$1" | head -1; }

album()
{
    local name=$1 ours theirs
    shift
    rm -rf "$work/ours" "$work/film.mpg"
    ours=$(measure "$slideshow" --transition 0 "$work/ours" "$@")
    if [ $# = 1 ]; then
        theirs=$(measure ffmpeg -v error -i "$1" -target pal-dvd "$work/film.mpg")
    else
        local inputs=() filter='' i=0
        for file in "$@"; do
            inputs+=(-i "$file")
            filter+="[$i:v]scale=720:576,setsar=16/15,fps=25[v$i];"
            i=$((i + 1))
        done
        for ((i = 0; i < $#; i++)); do filter+="[v$i][$i:a]"; done
        theirs=$(measure ffmpeg -v error "${inputs[@]}" -filter_complex "${filter}concat=n=$#:a=1[v][a]" -map '[v]' \
            -map '[a]' -target pal-dvd "$work/film.mpg")
    fi
    local vobs
    vobs=$(find "$work/ours/VIDEO_TS" -name 'VTS_01_[1-9].VOB' | sort | paste -sd'|')
    echo "$ours $theirs $(frames "concat:$vobs") $(frames "$work/film.mpg")" | awk -v name="$name" '{
        printf "%-6s slideshow %6.1f s %4d MB %6d frames   ffmpeg %6.1f s %4d MB %6d frames   %.1f times as fast\n",
            name, $1, $2 / 1000, $5, $3, $4 / 1000, $6, $3 / $1 }'
}

for name in "${@:-hd 4k mixed many}"; do
    for album in $name; do
        rm -f "$work"/clips/*
        case $album in
        hd) clip a 1920x1080 30 60 17 ;;
        4k) clip a 3840x2160 60 20 50 ;;
        mixed) clip a 1920x1080 30 40 17; clip bb 3840x2160 60 12 50; clip ccc 1920x1080 30 25 17 ;;
        many)
            for name in a bb ccc dddd eeeee; do clip "$name" 1920x1080 30 5 17; done
            for i in {1..11}; do for name in a bb ccc dddd eeeee; do ln "$work/clips/$name.mp4" "$work/clips/$name$i.mp4"; done; done
            ;;
        *) echo "There is no album '$album'" >&2; exit 2 ;;
        esac
        album "$album" "$work"/clips/*.mp4
    done
done
