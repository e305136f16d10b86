/*
 * Builds a DVD folder from a plan and plays it back as a list of events. ffmpeg makes the clips,
 * an XML description ties them together, and dvdauthor turns both into the disc inside a temporary
 * folder. Playing goes through libdvdnav, which writes its complaints into the same list as the
 * chapters.
 */
#include "disc.h"

#include "platform/base/files.h"
#include "platform/base/numbers.h"
#include "platform/base/process.h"

#include <cstdarg>
#include <cstring>
#include <dvdnav/dvdnav.h>
#include <stdexcept>

namespace {

// Sets both the length of the clips and the chapter marks in the XML, which must agree.
constexpr double kChapterSeconds = 0.5;

// Throws the program's output as the message when it exits with anything but 0.
void Run(std::vector<std::string> command)
{
    auto const finished = base::RunProgram(std::move(command));
    if (finished.exit_code != 0)
        throw std::runtime_error(finished.output);
}

// Input 0 is the picture and each audio track is a further input, a tone of 300 Hz times its
// number, so tracks can be told apart.
void MakeClip(const std::filesystem::path& file, const std::string& format, int audio_tracks, double seconds)
{
    std::string const picture = format == "pal" ? "color=s=352x288:r=25" : "color=s=352x240:r=30000/1001";
    std::vector<std::string> command = {"ffmpeg", "-y", "-f", "lavfi", "-i", picture};
    for (int track = 1; track <= audio_tracks; track++)
        command.insert(command.end(), {"-f", "lavfi", "-i", "sine=r=48000:f=" + base::ToText(int64_t(track) * 300)});
    // Without a map for each input ffmpeg would keep just one audio track.
    for (int input = 0; input <= audio_tracks; input++)
        command.insert(command.end(), {"-map", base::ToText(int64_t(input))});
    // The size is cut out of the picture's text: "color=s=" has 8 characters, then come the 7 of
    // "352x288". It has to follow -target, whose own size it replaces. The sources are endless, so
    // -t ends the clip.
    command.insert(command.end(),
        {"-target", format + "-dvd", "-s", picture.substr(8, 7), "-g", "6", "-t", base::ToText(seconds), file});
    Run(std::move(command));
}

// Clips are named relative to the folder, so dvdauthor has to run inside it. The menu goes in as
// it is and must be valid XML.
std::string DiscXml(const DiscPlan& plan, const std::filesystem::path& folder)
{
    std::string const video = "<video format=\"" + plan.format + "\"/>";
    std::string xml =
        "<dvdauthor allgprm=\"yes\" dest=\"" + (folder / "disc").string() + "\"><vmgm><fpc>jump title 1;</fpc>";
    if (!plan.menu.empty())
        xml += "<menus lang=\"en\">" + video + plan.menu + "</menus>";
    xml += "</vmgm>";
    for (auto& titles : plan.title_sets) {
        xml += "<titleset><titles>" + video;
        if (!plan.language.empty())
            xml += "<audio lang=\"" + plan.language + "\"/>";
        for (int chapters : titles) {
            // Three chapters start at 0, 0.5 and 1 second.
            std::string times = "0";
            for (int i = 1; i < chapters; i++)
                times += "," + base::ToText(i * kChapterSeconds);
            xml += "<pgc><vob file=\"" + base::ToText(int64_t(chapters)) + ".mpg\" chapters=\"" + times + "\"/></pgc>";
        }
        xml += "</titles></titleset>";
    }
    return xml + "</dvdauthor>";
}

// Called by libdvdnav with the pointer given to dvdnav_open2, which must be a vector of strings.
// Longer messages are cut to 199 characters.
void Complain(void* complaints, dvdnav_logger_level_t level, const char* format, va_list arguments)
{
    char text[200];
    vsnprintf(text, sizeof text, format, arguments);
    // A folder is no drive.
    if (level != DVDNAV_LOGGER_LEVEL_ERROR || strstr(text, "device name") || strstr(text, "name block"))
        return;
    static_cast<std::vector<std::string>*>(complaints)->push_back(text);
}

}

Disc::Disc(const DiscPlan& plan)
{
    base::Path const& folder = folder_.Location();
    MakeClip(folder / "menu.mpg", plan.format, 1, 0.5);
    for (auto& titles : plan.title_sets) {
        for (int chapters : titles) {
            auto const clip = folder / (base::ToText(int64_t(chapters)) + ".mpg");
            // Titles with the same number of chapters share one clip.
            if (!exists(clip))
                MakeClip(clip, plan.format, plan.audio_tracks, chapters * kChapterSeconds);
        }
    }
    base::ReplaceFile(folder / "disc.xml", DiscXml(plan, folder));
    Run({"env", "-C", folder, "VIDEO_FORMAT=" + plan.format, "dvdauthor", "-x", "disc.xml"});
}

std::map<std::string, std::string> Disc::Files() const
{
    std::map<std::string, std::string> files;
    for (auto& entry : std::filesystem::directory_iterator(VideoFolder())) {
        if (entry.is_regular_file())
            files[entry.path().filename()] = base::ReadFile(entry.path()).value();
    }
    return files;
}

std::vector<std::string> Disc::Play(int menu_button) const
{
    return PlayDisc(VideoFolder().parent_path(), menu_button);
}

// Ends at a stop, a still picture, an error or 500 entries, the last for discs that go round in
// circles.
std::vector<std::string> PlayDisc(const base::Path& folder, int menu_button)
{
    std::vector<std::string> seen;
    dvdnav_logger_cb const logger = {Complain};
    dvdnav_t* player = nullptr;
    if (dvdnav_open2(&player, &seen, &logger, folder.c_str()) != DVDNAV_STATUS_OK)
        return {"unreadable"};
    dvdnav_set_readahead_flag(player, 0);
    dvdnav_set_PGC_positioning_flag(player, 1);

    uint8_t block[DVD_VIDEO_LB_LEN];
    int event = 0;
    int length = 0;
    while (event != DVDNAV_STOP && event != DVDNAV_STILL_FRAME && seen.size() < 500) {
        if (dvdnav_get_next_block(player, block, &event, &length) != DVDNAV_STATUS_OK) {
            seen.push_back(dvdnav_err_to_string(player));
            break;
        }
        // The player repeats this event until it is skipped.
        if (event == DVDNAV_WAIT)
            dvdnav_wait_skip(player);
        if (event != DVDNAV_CELL_CHANGE)
            continue;
        int32_t title = 0;
        int32_t part = 0;
        dvdnav_current_title_info(player, &title, &part);
        seen.push_back(
            dvdnav_is_domain_vts(player) ? base::ToText(int64_t(title)) + "." + base::ToText(int64_t(part)) : "menu");
        // The button is pressed once, right after the first entry.
        if (menu_button && seen.size() == 1 &&
            dvdnav_menu_call(player, static_cast<DVDMenuID_t>(menu_button)) != DVDNAV_STATUS_OK)
            seen.push_back(dvdnav_err_to_string(player));
    }
    dvdnav_close(player);
    return seen;
}

std::vector<std::string> Chapters(int title, int first, int last)
{
    std::vector<std::string> chapters;
    for (int chapter = first; chapter <= last; chapter++)
        chapters.push_back(base::ToText(int64_t(title)) + "." + base::ToText(int64_t(chapter)));
    return chapters;
}
