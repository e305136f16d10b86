#include "kivhelp.h"

#include "platform/base/process.h"

#include <filesystem>
#include <memory>

namespace KIVHelp {
namespace {

constexpr const char* kViewer = "kchmviewer";

struct Help {
    std::string path;
    KIVHelpType type = 0;
    std::unique_ptr<base::Process> viewer;
};

// Left as it is when the program ends, so that the reader keeps the page.
Help& TheHelp()
{
    static auto* const help = new Help;
    return *help;
}

}

void Initialize(const std::string& file_path, KIVHelpType type)
{
    TheHelp().path = file_path;
    TheHelp().type = type;
}

const std::string& GetPath()
{
    return TheHelp().path;
}

bool Show(const std::string& topic)
{
    Deinitialize();
    auto& [path, type, viewer] = TheHelp();
    std::error_code unreadable;
    if (!std::filesystem::is_regular_file(path, unreadable))
        return false;
    std::vector<std::string> arguments{kViewer};
    if (!topic.empty() && type != 0)
        arguments.insert(arguments.end(), {"-showPage", topic});
    arguments.push_back(std::filesystem::absolute(path));
    viewer = std::make_unique<base::Process>(std::move(arguments));
    return viewer->Started();
}

void Deinitialize()
{
    TheHelp().viewer.reset();
}

}
