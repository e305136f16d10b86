#include "document.h"
#include "options.h"
#include "rendering.h"

#include <filesystem>
#include <fstream>
#include <iostream>

namespace {

using namespace slideshow;

void CheckFile(const std::string& path)
{
    if (!std::ifstream(path) || std::filesystem::is_directory(path))
        throw RenderError("Cannot read '" + path + "'");
}

int Run(const std::vector<std::string>& arguments)
{
    Options const options = ReadOptions(arguments);
    if (options.photos.empty()) {
        std::cout << kUsage;
        return 0;
    }
    for (auto& photo : options.photos)
        CheckFile(photo);
    if (!options.music.empty())
        CheckFile(options.music);

    if (!Render(ConverterDocument(options))) {
        std::cerr << "Interrupted; the slideshow was not made." << std::endl;
        return 130;
    }
    std::cout << "The slideshow is in " << options.folder << std::endl;
    return 0;
}

}

int main(int count, char** arguments)
{
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const UsageError& error) {
        std::cerr << error.what() << "\n\n" << kUsage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
