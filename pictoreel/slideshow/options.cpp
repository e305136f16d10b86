/*
 * Turns the arguments into Options, or throws with a text for the user. ReadOptions goes through
 * them once from left to right: the first plain name is the folder, later ones join the current
 * album, and options with a value go through a table of setters to Choose, Number and Transition.
 * Names are checked before that pass and the folder after it. A UsageError means that the command
 * line is wrong, a Failure that its names or the number of albums cannot be used.
 */
#include "options.h"

#include "failure.h"
#include "transitions.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/xml/document.h"
#include "titleseal/api/titleseal.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <utility>

namespace slideshow {

// The defaults named here repeat those in Options, so change both together.
const char* const kUsage = R"(Usage: slideshow [options] FOLDER PHOTO... [--album PHOTO...]...

Makes a DVD-Video folder that shows the photos one after another. There may be clips among them.
An old DVD is a clip, too: its folder stands for its longest film, and "FOLDER#2" for that of its second title.
What is neither photo, clip nor music is left out and named, as are other folders.

  --album              starts the next album, a title of its own
  --music FILE         plays this music, again and again until the photos end; given several times,
                       it plays one song after another
  --system pal|ntsc    the television system (default: pal)
  --aspect 4:3|16:9    the shape of the screen (default: 4:3)
  --seconds N          how long each photo is shown, its crossfades included (default: 5)
  --transition N       how one photo changes into the next; 0 for none (default: 1, a crossfade)
  --transitions        lists the numbers and names of all transitions, and makes nothing
  --                   what follows are names, even if they begin with a dash

A slideshow that lies in the folder already is replaced as soon as the new one is whole. Any other DVD
there stays as it is, and the slideshow needs another folder. "disctorch FOLDER" burns the disc. Clips that
are too long for a DVD at full quality get a little less of it.

Example: slideshow --aspect 16:9 --music song.mp3 ~/Videos/summer ~/Pictures/summer/*
)";

namespace {

// True for the second word, so the order in the setters matters: "ntsc" and "16:9" have to come
// second. Case counts; "PAL" is refused.
bool Choose(const std::string& option, const std::string& value, const char* first, const char* second)
{
    if (value != first && value != second)
        throw UsageError(option + " takes " + first + " or " + second + ", not '" + value + "'");
    return value == second;
}

// Both limits are allowed: with 1 and 3600, as for --seconds, 3600 passes and 0.5 does not.
double Number(const std::string& option, const std::string& value, double least, double most)
{
    auto const number = base::ParseDouble(value);
    if (!number || *number < least || *number > most)
        throw UsageError(option + " takes a number from " + base::ToText(least) + " to " + base::ToText(most) +
            ", not '" + value + "'");
    return *number;
}

// There is no case for 0 here, so IsTransition has to accept it as well.
int Transition(const std::string& option, const std::string& value)
{
    auto const id = base::ParseInt(value);
    if (!id || !IsTransition(*id))
        throw UsageError(option + " takes 0 or a number that --transitions lists, not '" + value + "'");
    return *id;
}

// Render documents hold text, so other names would not be found again.
void CheckNames(const std::vector<std::string>& names)
{
    // Collected first, so that the user hears of all bad names at once.
    std::vector<std::string> complaints;
    for (auto& name : names) {
        xml::Node holder = xml::CreateElement("name");
        holder.SetAttribute("text", name);
        // A name passes only if it comes back from the attribute byte for byte.
        if (holder.Attribute("text") != name)
            complaints.push_back("The name '" + name + "' is not valid text (UTF-8); please rename that file");
    }
    if (!complaints.empty())
        throw Failure(complaints);
}

void CheckFolder(const std::string& folder)
{
    // Keeps the calls below from throwing; a folder that does not exist yet is no mistake.
    std::error_code error;
    // Typical when the folder was forgotten: in "slideshow a.jpg b.jpg" the first photo is taken
    // for it.
    if (std::filesystem::is_regular_file(folder, error))
        throw Failure("The folder '" + folder +
            "' cannot be made, because a file has that name. The folder comes first, then the photos.");
    // Resolves links and dots, so that "VIDEO_TS/." is noticed, too.
    auto place = std::filesystem::weakly_canonical(folder, error);
    // After a slash at the end the last name is empty; "summer/VIDEO_TS/" becomes
    // "summer/VIDEO_TS".
    if (!place.has_filename())
        place = place.parent_path();
    if (base::EqualIgnoringCase(place.filename().native(), "VIDEO_TS"))
        throw Failure("The slideshow makes a folder VIDEO_TS itself; name the folder around it");
}

}

Options ReadOptions(const std::vector<std::string>& arguments)
{
    Options options;
    using Setter = std::function<void(const std::string& option, const std::string& value)>;
    // The setters hold a reference to the local options, so they must not outlive this call. Given
    // twice, --music adds a song, while for the others the last value counts.
    std::map<std::string, Setter> const setters{
        {"--music", [&](auto&, auto& value) { options.music.push_back(value); }},
        {"--system", [&](auto& option, auto& value) { options.ntsc = Choose(option, value, "pal", "ntsc"); }},
        {"--aspect", [&](auto& option, auto& value) { options.wide = Choose(option, value, "4:3", "16:9"); }},
        {"--seconds", [&](auto& option, auto& value) { options.seconds = Number(option, value, 1, 3600); }},
        {"--transition", [&](auto& option, auto& value) { options.transition = Transition(option, value); }},
    };

    // Takes in options and their values as well, and comes even before --help is noticed.
    CheckNames(arguments);
    // One album is there from the start, for names without any --album.
    std::vector<std::vector<std::string>> albums(1);
    // Keeps a leading --album from opening a second album: "--album a --album b" and "a --album b"
    // both give two. "--album --album a" leaves the first one empty, which is refused below.
    bool album_begun = false;
    bool only_names = false;
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& argument = arguments[i];
        if (only_names || !argument.starts_with("-")) {
            // The first name is the folder even behind --album: "--album out a.jpg" puts a.jpg
            // into the first album.
            if (!options.folder.empty())
                albums.back().push_back(argument);
            else if (!argument.empty())
                options.folder = argument;
            else // as of a variable that is not set; the next name may be that of another slideshow
                throw UsageError("The folder for the slideshow has an empty name");
        } else if (argument == "--") {
            only_names = true;
        } else if (argument == "--help" || argument == "-h") {
            // Drops what was read so far; without albums, Run prints the usage.
            return {};
        } else if (argument == "--transitions") {
            options.list_transitions = true;
            // Leaves before the checks below, as a list needs neither folder nor photos.
            return options;
        } else if (argument == "--album") {
            // It may stand before the first album, too.
            if (std::exchange(album_begun, true) || !albums.back().empty())
                albums.emplace_back();
        } else {
            auto const setter = setters.find(argument);
            if (setter == setters.end())
                throw UsageError("There is no option " + argument);
            // Steps onto the value, so the loop does not read it again. It is taken as it stands,
            // even with a dash: "--music --album" names a song "--album".
            if (++i == arguments.size())
                throw UsageError(argument + " needs a value");
            setter->second(argument, arguments[i]);
        }
    }
    // Comes before the test for empty albums, so that a lone photo is told as a file in the
    // folder's place, not as missing photos.
    CheckFolder(options.folder);
    // Catches a missing folder, too: names reach an album only once the folder is set.
    if (std::ranges::any_of(albums, [](auto& album) { return album.empty(); }))
        throw UsageError("Name a folder for the slideshow, and at least one photo for each album");
    if (albums.size() > kMostTitlesInARow)
        throw Failure("A disc can play " + std::to_string(kMostTitlesInARow) + " albums one after another, not " +
            std::to_string(albums.size()) + "; make several discs, or larger albums");
    options.albums = std::move(albums);
    return options;
}

}
