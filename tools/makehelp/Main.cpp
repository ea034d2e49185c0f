#include "chm/ChmWriter.h"
#include "core/text/Conversion.h"

#include <filesystem>
#include <fstream>
#include <iostream>

namespace fs = std::filesystem;

namespace {

std::string ReadFile(const fs::path& path) {
    std::string bytes(fs::file_size(path), '\0');
    if (!std::ifstream(path, std::ios::binary).read(bytes.data(), std::ssize(bytes)))
        throw std::runtime_error("can't read " + path.string());
    return bytes;
}

void MakeHelp(const fs::path& folder, const fs::path& output, const std::string& firstPage) {
    ChmWriter writer(AnsiToWide(firstPage));
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            writer.Add(AnsiToWide(file.path().lexically_relative(folder).string()), ReadFile(file));

    if (!(std::ofstream(output, std::ios::binary) << writer.Write() << std::flush))
        throw std::runtime_error("can't write " + output.string());
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3 && argc != 4) {
        std::cerr << "usage: makehelp FOLDER OUTPUT.chm [PAGE]\n"
                     "Packs all files of the folder; PAGE, or else index.html, is shown first.\n";
        return 2;
    }
    try {
        MakeHelp(argv[1], argv[2], argc == 4 ? argv[3] : "index.html");
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "makehelp: " << error.what() << '\n';
        return 1;
    }
}
