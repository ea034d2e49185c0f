#include "tools/bench/Benchmark.h"

#include <cstdlib>
#include <filesystem>
#include <iostream>

namespace {

/// Keeps the benchmarks away from the user's settings, display and running program.
class ScratchHome {
public:
    ScratchHome() {
        if (!mkdtemp(m_path.data()))
            throw std::runtime_error("can't make a scratch folder");
        for (const char* name : {"HOME", "VESK_MACHINE_FOLDER", "VESK_OBJECTS_FOLDER"})
            setenv(name, m_path.c_str(), 1);
        for (const char* name :
             {"DISPLAY", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR", "DBUS_SESSION_BUS_ADDRESS"})
            unsetenv(name);
    }

    ~ScratchHome() {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

private:
    std::string m_path = std::filesystem::temp_directory_path() / "bench-XXXXXX";
};

} // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "usage: bench CITY.jqdat [NAME...]\nThe city's dump lies in the folder CITY beside it.\n";
        return 2;
    }
    try {
        const ScratchHome home;
        Bench::Run({argv[1], std::filesystem::path(argv[1]).replace_extension()}, {argv + 2, argv + argc});
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "bench: " << error.what() << '\n';
        return 1;
    }
}
