#include "tools/samplecity/CityFile.h"
#include "tools/samplecity/CommandLine.h"
#include "tools/samplecity/layers/SampleLayers.h"
#include "tools/samplecity/networks/NetworkDocuments.h"

#include <iostream>

int main(int argc, char** argv) {
    using namespace SampleCity;
    try {
        const CommandLine line = ParseCommandLine(std::vector<std::string>(argv + 1, argv + argc));
        const City city = MakeCity(line.size, line.seed, line.months, line.name, line.realNames);
        const VeskData::data_file_content file = AssembleCityFile(city, line.edition);
        VeskData::write_data_file(file, line.output);
        if (!line.dumpFolder.empty())
            VeskData::dump_data_file(file, line.dumpFolder);
        const std::string name = std::filesystem::path(line.output).stem().string();
        if (!line.networksFolder.empty())
            WriteNetworks(city, file.header.name, line.edition, line.networksFolder, name);
        if (!line.layersFolder.empty())
            WriteLayers(city, file.header.name, line.edition, line.layersFolder, name);
        return 0;
    } catch (const std::invalid_argument& error) {
        std::cerr << "samplecity: " << error.what() << '\n' << kUsage << '\n';
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "samplecity: " << error.what() << '\n';
        return 1;
    }
}
