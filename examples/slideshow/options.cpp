/*
 * Turns the command line into Options in one pass from left to right. Options that take a value
 * are looked up in a table of setters, while the loop itself handles the others and the bare
 * names. The first bare name is the folder and later ones go to the album begun last. Whatever is
 * wrong is thrown as a UsageError.
 */
#include "options.h"

#include "platform/base/numbers.h"

#include <algorithm>
#include <functional>
#include <map>

namespace slideshow {

const char* const kUsage = R"(Usage: slideshow [options] FOLDER PHOTO... [--album PHOTO...]...

Makes a DVD-Video folder that shows the photos one after another. There may be clips among them.

  --album              starts the next album, a title of its own
  --music FILE         plays this music, again and again until the photos end
  --system pal|ntsc    the television system (pal)
  --aspect 4:3|16:9    the shape of the screen (4:3)
  --seconds N          how long each photo is shown (5)
  --transition ID      how one photo changes into the next; 0 for none (1, a crossfade)
)";

namespace {

// True stands for the second choice, so the order of the names in the call matters: "pal", "ntsc"
// gives true for ntsc.
bool Choose(const std::string& option, const std::string& value, const char* first, const char* second)
{
    if (value != first && value != second)
        throw UsageError(option + " takes " + first + " or " + second + ", not '" + value + "'");
    return value == second;
}

// Both limits are allowed: for 1 to 3600, 1 passes and 0.5 throws.
double Number(const std::string& option, const std::string& value, double least, double most)
{
    auto const number = base::ParseDouble(value);
    if (!number || *number < least || *number > most)
        throw UsageError(option + " takes a number from " + base::ToText(least) + " to " + base::ToText(most));
    return *number;
}

}

Options ReadOptions(const std::vector<std::string>& arguments)
{
    Options options;
    using Setter = std::function<void(const std::string& option, const std::string& value)>;
    // The setters write straight into the local options, so a repeated option overwrites the
    // earlier value. The transition's fraction is cut off: 2.7 becomes 2.
    std::map<std::string, Setter> const setters{
        {"--music", [&](auto&, auto& value) { options.music = value; }},
        {"--system", [&](auto& option, auto& value) { options.ntsc = Choose(option, value, "pal", "ntsc"); }},
        {"--aspect", [&](auto& option, auto& value) { options.wide = Choose(option, value, "4:3", "16:9"); }},
        {"--seconds", [&](auto& option, auto& value) { options.seconds = Number(option, value, 1, 3600); }},
        {"--transition",
            [&](auto& option, auto& value) { options.transition = int(Number(option, value, 0, 100'000)); }},
    };

    // One album exists from the start, so back() is valid before any --album.
    std::vector<std::vector<std::string>> albums(1);
    bool only_names = false;
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& argument = arguments[i];
        if (only_names || !argument.starts_with("--")) {
            if (options.folder.empty())
                options.folder = argument;
            else
                albums.back().push_back(argument);
        } else if (argument == "--") {
            only_names = true;
        } else if (argument == "--help") {
            return {};
        } else if (argument == "--album") {
            albums.emplace_back();
        } else {
            auto const setter = setters.find(argument);
            if (setter == setters.end())
                throw UsageError("There is no option " + argument);
            // The next argument is taken as the value whatever it looks like, and the loop does
            // not see it again.
            if (++i == arguments.size())
                throw UsageError(argument + " needs a value");
            setter->second(argument, arguments[i]);
        }
    }
    // This finds a missing folder too: a lone name becomes the folder and leaves the first album
    // empty.
    if (std::ranges::any_of(albums, [](auto& album) { return album.empty(); }))
        throw UsageError("Name a folder for the slideshow, and at least one photo for each album");
    options.albums = std::move(albums);
    return options;
}

}
