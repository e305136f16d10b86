// How many DVD frames a second compositions deliver to a renderer or a preview that takes them one after another.
//
//   bench_frames [CLIPS...]      compositions of photos by default

#include "tests/support/media/compositions.h"

#include "platform/base/clock.h"

#include <cstdio>

namespace {

// Red grows from left to right and green from top to bottom. Only blue depends on the seed, and
// only on its lowest four bits, so seeds 0 to 11 give twelve different pictures.
Frame MakePhoto(int32_t seed)
{
    return MakePicture(4000, 3000, [=](int32_t x, int32_t y) {
        // Blue is a pattern of squares of 40 pixels. At x = 80, y = 40 and seed 1 the squares are
        // 2 and 1, 2 ^ 1 ^ 1 is 2, and the blue is 2 * 16 = 32. The mask makes it start again
        // after 15 steps.
        uint32_t const red = x * 255 / 4000, green = y * 255 / 3000, blue = (x / 40 ^ y / 40 ^ seed) * 16 & 255;
        return 0xFF000000 | red << 16 | green << 8 | blue;
    });
}

// Opening is timed apart from reading, so a slow start does not lower the frame rate. A source
// that does not open is reported, and the next one can follow.
void Measure(const char* name, const std::string& xml)
{
    auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
    base::Stopwatch const opening;
    if (Open(source, xml) != S_OK) {
        std::printf("%-20s does not open\n", name);
        return;
    }
    double const opened = opening.Seconds();
    base::Stopwatch const reading;
    int frames = 0, changes = 0;
    uint64_t last = 0;
    // An empty frame ends the loop, so each composition is read right to its end.
    while (Frame const frame = ReadFrame(source)) {
        frames++;
        // A frame counts as a new picture when its id differs from that of the frame before: 7, 7,
        // 8 are three frames with two pictures.
        changes += frame->ContentId() != last;
        last = frame->ContentId();
    }
    std::printf("%-20s %8.0f frames/s, %4d frames with %4d different pictures, opened in %.1f ms\n", name,
        frames / reading.Seconds(), frames, changes, opened * 1000);
}

}

int main(int argc, char** argv)
{
    Screen const dvd{25, 720, 576};
    for (int i = 1; i < argc; i++)
        Measure(argv[i], MultiSource(SingleSource(ClipItem(argv[i]), dvd)));
    // With clips on the command line no photos are made.
    if (argc > 1)
        return 0;

    TemporaryFolder const folder;
    std::vector<std::string> photos;
    for (int i = 0; i < 12; i++) {
        photos.push_back(folder / ("photo" + std::to_string(i) + ".jpg"));
        com::Create<ImageFile3>()->Save(MakePhoto(i).Get(), 2, photos.back());
    }
    // The fade-in takes 4000, as long as each picture is shown, so the zoom goes on moving for the
    // picture's whole time. The rectangle is half as wide and half as high as the picture.
    std::string const zoom = "<VideoTransforms><ImageTransform-TransformZoom rect-left=\"0.2\" rect-right=\"0.7\" "
                             "rect-top=\"0.2\" rect-bottom=\"0.7\">"
                             "<timeline begin=\"0\" end=\"4000\" fadein=\"4000\" fadeout=\"0\"/>"
                             "</ImageTransform-TransformZoom></VideoTransforms>";
    std::string still, crossfade, zooming;
    for (auto& photo : photos) {
        still += PictureItem(photo, 4000);
        // Transitions stand between pictures, so the first picture gets none before it.
        crossfade += (crossfade.empty() ? "" : Transition(2000, 1)) + PictureItem(photo, 4000);
        zooming += PictureItem(photo, 4000, zoom);
    }
    // 48,000 is twelve pictures of 4000 each, so the small picture lies over the whole of the
    // still composition.
    std::string const overlay = "<VideoOverlays><VideoOverlay>" +
        SingleSource(PictureItem(photos[0], 48000), {25, 360, 288}) +
        "<OverlaySetting StartTime=\"0\" EndTime=\"48000\"><centerx>500</centerx><centery>400</centery>"
        "</OverlaySetting></VideoOverlay></VideoOverlays>";

    Measure("still", MultiSource(SingleSource(still, dvd)));
    Measure("crossfade", MultiSource(SingleSource(crossfade, dvd)));
    Measure("moving zoom", MultiSource(SingleSource(zooming, dvd)));
    Measure("picture in picture", MultiSource(SingleSource(still, dvd), overlay));
}
