#pragma once
// DVD folders for the tests: small clips, put together by dvdauthor, and played by a player without a screen.

#include "platform/base/files.h"

#include <map>
#include <ostream>
#include <string>
#include <vector>

struct DiscPlan {
    std::string format = "pal";
    // For each title set the chapters of its titles.
    std::vector<std::vector<int>> title_sets = {{2}};
    int audio_tracks = 1;
    // Of the first track, as two letters.
    std::string language = {};
    // What dvdauthor makes the title menu from; a still picture that waits for ever unless told otherwise.
    std::string menu = R"(<pgc entry="title"><vob file="menu.mpg" pause="inf"/></pgc>)";

    // The name of a test case.
    friend void PrintTo(const DiscPlan& plan, std::ostream* out) { *out << plan.format << plan.title_sets[0][0]; }
};

// A folder of its own that vanishes with the object.
class Disc {
public:
    explicit Disc(const DiscPlan& plan);

    base::Path VideoFolder() const { return folder_.Location() / "disc" / "VIDEO_TS"; }
    // The content of all files in it, by name.
    std::map<std::string, std::string> Files() const;

    std::vector<std::string> Play(int menu_button = 0) const;

private:
    base::TempFolder folder_;
};

// What a player shows of a disc's folder, from the start until it waits or stops: "1.2" for the second chapter of title
// 1, "menu", and whatever the player complains of. In the first chapter somebody may press the button for a menu.
std::vector<std::string> PlayDisc(const base::Path& folder, int menu_button = 0);

// "1.1" to "1.3" for title 1 with 3 chapters.
std::vector<std::string> Chapters(int title, int first, int last);
