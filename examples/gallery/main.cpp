#include "sample.h"

#include "platform/base/files.h"
#include "platform/base/text.h"
#include "platform/ui/control/application.h"
#include "platform/ui/host/headless/headless.h"
#include "platform/ui/host/qt/qt_host.h"

#include <algorithm>
#include <iostream>
#include <stdexcept>

namespace gallery {
namespace {

constexpr char kUsage[] = R"(Usage: gallery [NAME [--picture FILE.png] [--skin]]

Shows a control of the suite's windows. Without a name it lists all controls. NAME opens one in a window and prints its
events; what stands before the dot may be left out when only one control has the rest of the name.

  --picture FILE.png  draws the control into a file instead, without a desktop
  --skin              puts the suite's skin on
)";

struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Options {
    std::string name;
    std::string picture;
    bool skin = false;
    bool help = false;
};

Options ReadOptions(const std::vector<std::string>& arguments)
{
    Options options;
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        if (*argument == "--help" || *argument == "-h")
            options.help = true;
        else if (*argument == "--skin")
            options.skin = true;
        else if (*argument == "--picture" && std::next(argument) == arguments.end())
            throw UsageError("--picture needs the name of a file");
        else if (*argument == "--picture")
            options.picture = *++argument;
        else if (options.name.empty() && !argument->starts_with('-'))
            options.name = *argument;
        else
            throw UsageError("'" + *argument + "' is not understood here");
    }
    if (options.name.empty() && !options.help && !arguments.empty())
        throw UsageError("Name a control, too");
    return options;
}

const Sample& Find(const std::string& name)
{
    std::vector<const Sample*> found;
    for (const Sample* sample : Sample::All()) {
        if (sample->name == name)
            return *sample;
        if (sample->name.ends_with("." + name))
            found.push_back(sample);
    }
    if (found.empty())
        throw UsageError("There is no control '" + name + "'; 'gallery' lists them");
    if (found.size() == 1)
        return *found[0];
    std::string message = "More than one control has that name:";
    for (const Sample* sample : found)
        message += " " + sample->name;
    throw UsageError(message);
}

bool HasOneColour(const ui::TBitmap& picture)
{
    uint32_t const* const pixels = picture.Row(0);
    return std::all_of(pixels, pixels + picture.Width() * picture.Height(), [&](uint32_t p) { return p == *pixels; });
}

void Draw(const Options& options)
{
    ui::HeadlessHost::Install();
    Stage stage = Open(Find(options.name), options.skin);
    ui::Application().ProcessMessages();
    while (!stage.IsReady())
        ui::Application().ProcessMessages(true);
    const ui::TBitmap& picture = stage.Form().Compose();
    if (picture.Empty() || HasOneColour(picture))
        throw std::runtime_error("Nothing is to be seen of " + options.name);
    auto const png = picture.EncodePng();
    if (!base::ReplaceFile(options.picture, {reinterpret_cast<const char*>(png.data()), png.size()}))
        throw std::runtime_error("'" + options.picture + "' cannot be written");
}

int Run(const std::vector<std::string>& arguments)
{
    Options const options = ReadOptions(arguments);
    if (options.help) {
        std::cout << kUsage;
        return 0;
    }
    if (options.name.empty()) {
        for (const Sample* sample : Sample::All())
            std::cout << sample->name << "\n";
        return 0;
    }
    if (!options.picture.empty()) {
        Draw(options);
        return 0;
    }
    const Sample& sample = Find(options.name);
    if (!ui::InstallQtHost())
        throw std::runtime_error("There is no desktop to open a window on; --picture draws without one");
    Open(sample, options.skin);
    ui::Application().Run();
    return 0;
}

}
}

int main(int count, char** arguments)
{
    try {
        return gallery::Run({arguments + 1, arguments + count});
    } catch (const gallery::UsageError& error) {
        std::cerr << error.what() << "\n\n'gallery --help' tells more.\n";
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
