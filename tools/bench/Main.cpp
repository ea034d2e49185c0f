#include "api/host/server/VeskModule.h"
#include "tools/bench/Benchmark.h"

#include <filesystem>
#include <iostream>

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "usage: bench CITY.jqdat [NAME...]\nThe city's dump lies in the folder CITY beside it.\n";
        return 2;
    }
    try {
        VeskModule::Instance(); // plug-ins start only where their interfaces are known
        const std::string city = argv[1], dump = std::filesystem::path(city).replace_extension();
        return Bench::Run({city, dump}, {argv + 2, argv + argc}) ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << "bench: " << error.what() << '\n';
        return 1;
    }
}
