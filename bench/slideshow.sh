#!/usr/bin/env bash
# How quickly a slideshow is made, against ffmpeg doing the same job: 12-megapixel photos of 5 s each with crossfades of
# 1 s, for a PAL DVD at 6 Mbit/s.
#
#   bench/slideshow.sh [PHOTOS [PROFILE]]      20 by default
#
# With an ICC profile, all photos have its colours, and we convert them.
# ffmpeg starts from photos that were scaled beforehand, we from the originals. One run measures both, since machines
# differ and are shared; what counts is the ratio.
set -euo pipefail
profile=${2:+$(realpath "$2")}
cd "$(dirname "$0")/.."
photos=${1:-20}
slideshow=$PWD/build/release/bin/slideshow
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

# More than these show the same pictures again, in files of their own.
different=$((photos < 20 ? photos : 20))
echo "Making $different photos of 12 megapixels"
for ((i = 0; i < different; i++)); do
    printf '%s\0' "$i"
done | xargs -0 -P "$(nproc)" -I{} bash -c '
    i={}
    name=$(printf "%03d" "$i")
    ffmpeg -v error -f lavfi \
        -i "gradients=s=4000x3000:seed=$((i + 1)):c0=0x$(printf %02x $((i * 37 % 256)))8040:n=6,noise=alls=14:allf=u:all_seed=$i" \
        -frames:v 1 -q:v 3 -pix_fmt yuvj420p "$0/$name.jpg"
    ffmpeg -v error -i "$0/$name.jpg" -vf scale=720:576:flags=bicubic,setsar=16/15 -q:v 1 "$0/scaled$name.png"
' "$work"
if [ -n "$profile" ]; then
    length=$(($(stat -c %s "$profile") + 16))
    for photo in "$work"/???.jpg; do
        {
            head -c 2 "$photo"
            printf '\xFF\xE2'"$(printf '\\x%02x\\x%02x' $((length / 256)) $((length % 256)))"'ICC_PROFILE\0\1\1'
            cat "$profile"
            tail -c +3 "$photo"
        } >"$work/profiled"
        mv "$work/profiled" "$photo"
    done
fi
for ((i = different; i < photos; i++)); do
    same=$(printf %03d $((i % different)))
    ln "$work/$same.jpg" "$work/$(printf %03d "$i").jpg"
    ln "$work/scaled$same.png" "$work/scaled$(printf %03d "$i").png"
done
ls -l "$work"/???.jpg | awk '{sum += $5} END {printf "%.1f MB each\n", sum / NR / 1e6}'

seconds()
{
    local start=$EPOCHREALTIME
    "$@" >"$work/log" 2>&1 || { cat "$work/log"; exit 1; }
    echo "$EPOCHREALTIME - $start" | bc -l
}

with_ffmpeg()
{
    local inputs=() filter='' last='[0:v]'
    for ((i = 0; i < photos; i++)); do
        inputs+=(-loop 1 -t 5 -r 25 -i "$work/scaled$(printf %03d "$i").png")
        if ((i > 0)); then
            filter+="$last[$i:v]xfade=transition=fade:duration=1:offset=$((i * 4))[x$i];"
            last="[x$i]"
        fi
    done
    ffmpeg -v error -y "${inputs[@]}" -f lavfi -i anullsrc=r=48000:cl=stereo -filter_complex "${filter%;}" \
        -map "$last" -map "$photos:a" -shortest -target pal-dvd -b:v 6M "$work/ffmpeg.mpg"
}

mkdir "$work/ours"
ours=$(seconds "$slideshow" "$work/ours" "$work"/???.jpg)
theirs=$(seconds with_ffmpeg)
frames() { ffprobe -v error -count_packets -select_streams v -show_entries stream=nb_read_packets -of csv=p=0 "$1" | head -1; }
printf 'slideshow %6.2f s  %s frames\n' "$ours" "$(frames "concat:$(ls "$work"/ours/VIDEO_TS/VTS_01_[1-9].VOB | paste -sd'|')")"
printf 'ffmpeg    %6.2f s  %s frames\n' "$theirs" "$(frames "$work/ffmpeg.mpg")"
printf '%.1f times as fast\n' "$(echo "$theirs / $ours" | bc -l)"
