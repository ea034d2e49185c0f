#include "core/text/Conversion.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/Child.h"
#include "update/packages/PublicKey.h"
#include "update/packages/UnpackPackage.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/packages/writer/Streams.h"
#include "update/protocol/Downloads.h"

#include <cstdio>

namespace Bench {
namespace {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

constexpr int kRounds = 5;

std::wstring Wide(const fs::path& path) {
    return AnsiToWide(path.string());
}

double MegabytesOf(const fs::path& file) {
    return fs::file_size(file) / 1e6;
}

/// 0 when the file lacks that word.
double NumberAfter(std::string_view label, const fs::path& file) {
    std::ifstream text(file);
    for (std::string word; text >> word && word != label;)
        continue;
    double number = 0;
    text >> number;
    return number;
}

/// A server's tree with the city as "city-1", and its issue of a month later as "city-2".
class TwoIssues {
public:
    explicit TwoIssues(const fs::path& city) {
        const fs::path file = m_folder / "files/city.jqdat";
        fs::create_directories(file.parent_path());
        fs::copy_file(city, file);
        Publish("city-1");

        // The sample cities' files are named after their sizes.
        RunProgram({BesideThisProgram("samplecity"), file, "--size", city.stem(), "--months", "1"});
        Samples publishing;
        publishing.Measure([&] { Publish("city-2"); });
        Report("publishing an issue with its delta", publishing);
    }

    fs::path operator/(const char* relative) const { return m_folder / relative; }

private:
    void Publish(const std::string& fullName) const {
        const fs::path description = m_folder / "description.xml";
        WriteWholeFile(description, MakeDescription({.fullName = fullName}, DescriptionForm::Mark));
        RunProgram({BesideThisProgram("packagemaker"), m_folder, description, m_folder / "files", "--key",
                    BesideThisProgram("../keys/private.pem")});
    }

    const fs::path m_folder = fs::path(std::getenv("HOME")) / "packages";
};

/// Python's own, on a free port of loopback.
class WebServer {
public:
    explicit WebServer(const fs::path& folder)
        : m_greeting(folder / "greeting"),
          m_process({"sh", "-c", R"(exec python3 -u -m http.server 0 -b 127.0.0.1 -d "$0" >"$1" 2>/dev/null)", folder,
                     m_greeting}) {
        Await([this] { return Port() != 0; });
    }

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(Port()); }

private:
    int Port() const { return static_cast<int>(NumberAfter("port", m_greeting)); }

    const fs::path m_greeting;
    const Child m_process;
};

void Compare(const std::string& what, const std::function<void()>& work, const std::vector<std::string>& rivalCommand) {
    const MemoryPeak peak;
    Samples ours, rival;
    for (int round = 0; round < kRounds; ++round) {
        ours.Measure(work);
        rival.Measure([&] { RunProgram(rivalCommand); });
    }
    Report(what, ours, rivalCommand.front(), rival);
    std::printf("%s: %.1f MB more memory at the peak\n", what.c_str(), peak.Megabytes());
}

void MeasureDownload(const TwoIssues& tree) {
    const WebServer server(tree / ".");
    const fs::path packed = tree / "download/city-2.msiz", result = tree / "result.part";

    const auto download = [&] {
        fs::remove(result);
        DownloadPackageFile({AnsiToWide(server.Url())}, {V3::PackageParsedName("city-2"), V3::PackageFileType::Msiz},
                            {Wide(result), static_cast<std::uint32_t>(fs::file_size(packed))}, nullptr);
    };
    Compare("downloading", download,
            {"curl", "-sSf", "--noproxy", "*", "-o", tree / "rival.part", server.Url() + "/download/city-2.msiz"});
    RunProgram({"cmp", packed, result});
}

/// Ours also checks the result's SHA-256 and waits for the disk; the rivals do neither.
void MeasureUnpacking(const TwoIssues& tree) {
    const fs::path source = tree / "kept/city-1.msi", target = tree / "kept/city-2.msi", result = tree / "result.msi";
    const fs::path packed = tree / "download/city-2.msiz", delta = tree / "download/city-2-from-1.delta";
    const fs::path rivalDelta = tree / "rival.delta", rivalResult = tree / "rival.msi";
    const SignFileInfo sign = SignFileInfo::Load(Wide(tree / "download/city-2.sign"), PackagePublicKey());

    const auto unpack = [&] { UnpackPackage(Wide(packed), Wide(result), "city-2", sign); };
    Compare("unpacking", unpack, {"gzip", "-dkf", "--suffix", ".msiz", packed});

    RunProgram({"xdelta3", "-ef", "-s", source, target, rivalDelta});
    std::printf("package %.1f MB, packed %.1f MB; a month's delta %.2f MB, by xdelta3 %.2f MB\n", MegabytesOf(target),
                MegabytesOf(packed), MegabytesOf(delta), MegabytesOf(rivalDelta));

    const auto restore = [&] {
        RestorePackage(CDeltaFile(Wide(delta), PackagePublicKey()), Wide(source), Wide(result), "city-2", sign);
    };
    Compare("restoring from the delta", restore, {"xdelta3", "-df", "-s", source, rivalDelta, rivalResult});
    Require(sign.VerifyDataFile(Wide(rivalResult)), "the rival has restored other bytes");
}

void MeasurePackages(const City& city) {
    const TwoIssues tree(city.path);
    MeasureDownload(tree);
    MeasureUnpacking(tree);
}

const Benchmark kPackages("packages", MeasurePackages);

} // namespace
} // namespace Bench
