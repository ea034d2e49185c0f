#include "tools/bench/Benchmark.h"

#include <filesystem>
#include <iostream>

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "usage: bench CITY.jqdat [NAME...]\nThe city's dump lies in the folder CITY beside it.\n";
        return 2;
    }
    try {
        Bench::Run({argv[1], std::filesystem::path(argv[1]).replace_extension()}, {argv + 2, argv + argc});
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "bench: " << error.what() << '\n';
        return 1;
    }
}
