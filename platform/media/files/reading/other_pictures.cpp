#include "other_pictures.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <span>

namespace media::files {
namespace {

// What is left behind a place must have room for the tables that name the formats. They come several times a second.
constexpr int64_t kTables = 1 << 15;
constexpr int64_t kSteps = 8;
constexpr int64_t kPacket = 188;

// The format that the first tables in that part of the file name for the stream; AV_CODEC_ID_NONE where there are none.
AVCodecID FormatIn(const Input& input, int64_t begin, int64_t end, int id)
{
    Input part;
    if (Failed(part.OpenContainer({input.Path(), nullptr, begin, end})))
        return AV_CODEC_ID_NONE;
    std::span const streams(part.Context().streams, part.Context().nb_streams);
    auto const stream = std::ranges::find(streams, id, &AVStream::id);
    return stream == streams.end() ? AV_CODEC_ID_NONE : (*stream)->codecpar->codec_id;
}

// The first place for which it holds, to a packet. It does for `behind`.
int64_t FindFirst(int64_t before, int64_t behind, const std::function<bool(int64_t place)>& holds)
{
    while (behind - before > kPacket) {
        int64_t const middle = std::midpoint(before, behind);
        (holds(middle) ? behind : before) = middle;
    }
    return behind;
}

}

std::optional<int64_t> FindOtherPictures(const Input& input)
{
    AVFormatContext& file = input.Context();
    int const first = av_find_best_stream(&file, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (file.iformat->name != std::string_view("mpegts") || first < 0)
        return std::nullopt;
    int const id = input.Stream(first).id;
    int64_t const size = avio_size(file.pb);
    // Tables may name it less exactly than the pictures do, so they are compared with each other.
    AVCodecID const format = FormatIn(input, 0, size, id);
    if (format == AV_CODEC_ID_NONE)
        return std::nullopt;
    auto const is_other = [&](int64_t place) {
        AVCodecID const found = FormatIn(input, place, size, id);
        return found != AV_CODEC_ID_NONE && found != format;
    };
    // The steps get shorter towards the end, where a short recording may have been added to a long one.
    auto const next = [size](int64_t place) { return place + std::min(size / kSteps, (size - place) / 2); };
    for (int64_t before = 0, place = next(0); size - place >= kTables; before = place, place = next(place)) {
        if (!is_other(place))
            continue;
        int64_t const behind_tables = FindFirst(before, place, is_other);
        // The first recording goes on until the tables of the next one, however long ago its own last ones were.
        return FindFirst(behind_tables, size,
            [&](int64_t end) { return FormatIn(input, behind_tables, end, id) != AV_CODEC_ID_NONE; });
    }
    return std::nullopt;
}

}
