#include "testing/TestFiles.h"

#include <cstdlib>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Testing {
namespace {

struct Scratch {
    Scratch() {
        std::string name = fs::temp_directory_path() / "vesk-test-XXXXXX";
        if (!mkdtemp(name.data()))
            throw std::runtime_error("can't make a scratch folder");
        path = name;
    }

    ~Scratch() {
        std::error_code ignored;
        if (getpid() == owner) // a forked child leaves it to its parent
            fs::remove_all(path, ignored);
    }

    fs::path path;
    pid_t owner = getpid();
};

} // namespace

const fs::path& ScratchFolder() {
    static const Scratch scratch;
    return scratch.path;
}

fs::path BuildPath(std::string_view relative) {
    return fs::read_symlink("/proc/self/exe").parent_path().parent_path() / relative;
}

fs::path SourcePath(std::string_view relative) {
    // Found through the build's include link: a path compiled in would tie cached objects to one checkout.
    return fs::read_symlink(BuildPath("include/testing/testing")).parent_path() / relative;
}

fs::path SampleTownPath() {
    return BuildPath("cities/town.jqdat");
}

fs::path SampleTownDump() {
    return BuildPath("cities/town");
}

std::string ReadBytes(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

fs::path WriteScratchFile(std::string_view relative, std::string_view bytes) {
    const fs::path path = ScratchFolder() / relative;
    fs::create_directories(path.parent_path());
    if (!(std::ofstream(path, std::ios::binary) << bytes))
        throw std::runtime_error("can't write " + path.string());
    return path;
}

} // namespace Testing
