/*
 * Checks how a file's name and first bytes together decide whether it is media and which kind of
 * picture it is. Known content wins over the ending, and the ending decides where the content says
 * nothing, as for a JPG full of zeros.
 */
#include "platform/mime/types.h"

#include <cstdlib>
#include <gtest/gtest.h>

TEST(Types, TellsPicturesFilmsAndSoundFromAllElse)
{
    using namespace std::string_literals;
    // The expected kinds stay English under a German locale, so the descriptions must not follow
    // it.
    setenv("LC_ALL", "de_DE.UTF-8", true);
    std::string const zeros(100, '\0');
    struct {
        const char* name;
        std::string content;
        // Null is an answer of its own, neither yes nor no: a .ts file may be film or program
        // text.
        std::optional<bool> is_media;
        const char* picture = "";
    } const cases[] = {
        {"a.jxl", "\xFF\x0A" + zeros, true, "a JPEG XL image"},
        {"a.svg", "<svg xmlns='http://www.w3.org/2000/svg'/>", true, "an SVG image"},
        {"no ending", "\x89PNG\r\n\x1A\n" + zeros, true, "a PNG image"},
        {"damaged.JPG", zeros, true, "a JPEG image"},
        {"a.jpg", "a text", true},
        {"a.jpg", "", true},
        {"raw.arw", "II*\0"s + zeros, true, "a Sony ARW raw image"},
        {"wrong.jpg", "II*\0"s + zeros, true, "a TIFF image"},
        {"phone", "\0\0\0\x18"s + "ftypheim" + zeros, true},
        {"a.ts", zeros, true},
        {"a.ts", "const answer = 42;\n", std::nullopt},
        {"a.asf", zeros, true},
        {"a.ogg", "OggS" + zeros, true},

        {"a.m3u", "#EXTM3U\na.mp3\n", std::nullopt},
        {"a.pls", "[playlist]\nFile1=a.mp3\n", false},
        {"IMG_1.AAE", "<?xml version='1.0'?><plist/>", std::nullopt},
        {"photo.jpg.json", "{}", std::nullopt},
        {"photos.zip", "PK\3\4" + zeros, false},
        {"Thumbs.db", "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1" + zeros, false},
        {".nomedia", "", false},
        {".DS_Store", zeros, std::nullopt},
    };
    for (auto& c : cases) {
        EXPECT_EQ(mime::IsMedia(c.name, c.content), c.is_media) << c.name << ' ' << c.content;
        EXPECT_EQ(mime::KindOfPicture(c.name, c.content), c.picture) << c.name;
    }
}
