#include "tools/samplecity/CityFile.h"
#include "tools/samplecity/CommandLine.h"

#include <iostream>

int main(int argc, char** argv) {
    using namespace SampleCity;
    try {
        const CommandLine line = ParseCommandLine(std::vector<std::string>(argv + 1, argv + argc));
        const VeskData::data_file_content file =
            AssembleCityFile(MakeCity(line.size, line.seed, line.months), line.edition);
        VeskData::write_data_file(file, line.output);
        if (!line.dumpFolder.empty())
            VeskData::dump_data_file(file, line.dumpFolder);
        return 0;
    } catch (const std::invalid_argument& error) {
        std::cerr << "samplecity: " << error.what() << '\n' << kUsage << '\n';
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "samplecity: " << error.what() << '\n';
        return 1;
    }
}
