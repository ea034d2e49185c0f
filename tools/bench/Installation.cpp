#include "tools/bench/Benchmark.h"
#include "tools/bench/Child.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/packages/writer/Streams.h"

#include <cstdio>
#include <filesystem>

namespace Bench {
namespace {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

constexpr int kRounds = 7;

/// The installer also checks the package, keeps it as the next delta's source, and replaces the city in one step.
void MeasureInstallation(const City& city) {
    const fs::path folder = fs::path(std::getenv("HOME")) / "installation", files = folder / "files";
    const fs::path program = folder / "program", unpacked = folder / "unpacked";
    fs::create_directories(files);
    fs::create_directories(unpacked);
    fs::copy_file(city.path, files / "city.jqdat");

    const fs::path description = folder / "description.xml", package = folder / "kept/city-1.msi";
    WriteWholeFile(description, MakeDescription({.fullName = "city-1"}, DescriptionForm::Mark));
    RunProgram({BesideThisProgram("packagemaker"), folder, description, files, "--key",
                BesideThisProgram("../keys/private.pem")});
    fs::copy_file(folder / "download/city-1.sign", folder / "kept/city-1.sign");
    RunProgram({BesideThisProgram("vesk-installer"), "--register", program});

    Samples ours, rival;
    for (int round = 0; round < kRounds; ++round) {
        ours.Measure([&] { RunProgram({BesideThisProgram("vesk-installer"), "/i", package, "/qn"}); });
        rival.Measure([&] {
            RunProgram({"sh", "-c", R"(tar -xf "$0" -C "$1" && sync "$1/files/city.jqdat")", package, unpacked});
        });
    }
    RunProgram({"cmp", program / "city.jqdat", unpacked / "files/city.jqdat"});
    Report("installing " + std::to_string(fs::file_size(package) / 1'000'000) + " MB (aim: a third as fast)", ours,
           "tar and sync", rival);
}

const Benchmark kInstallation("installation", MeasureInstallation);

} // namespace
} // namespace Bench
