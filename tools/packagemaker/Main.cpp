#include "core/text/Conversion.h"
#include "core/text/ParseUnsigned.h"
#include "tools/packagemaker/ServerTree.h"
#include "update/packages/writer/CheckPublisher.h"
#include "update/packages/writer/Streams.h"

#include <cerrno>
#include <cstring>
#include <fstream>
#include <iostream>
#include <regex>
#include <sstream>
#include <stdexcept>
#include <sys/stat.h>

namespace {

constexpr std::string_view kUsage = "usage: packagemaker TREE DESCRIPTION.xml FOLDER --key PRIVATE.pem [--deltas N]\n"
                                    "       packagemaker --check publisher.conf";

struct CommandLine {
    std::string tree;
    std::string description;
    std::string folder;
    std::string key;
    unsigned deltaCount = 3;
};

unsigned ParseCount(const std::string& text) {
    const auto count = ParseUnsigned(AnsiToWide(text));
    if (!count)
        throw std::invalid_argument("not a number: " + text);
    return *count;
}

CommandLine ParseCommandLine(const std::vector<std::string>& arguments) {
    if (arguments.size() < 3 || arguments.size() % 2 == 0)
        throw std::invalid_argument("an argument is missing");

    CommandLine line{arguments[0], arguments[1], arguments[2]};
    for (std::size_t i = 3; i < arguments.size(); i += 2) {
        if (arguments[i] == "--key")
            line.key = arguments[i + 1];
        else if (arguments[i] == "--deltas")
            line.deltaCount = ParseCount(arguments[i + 1]);
        else
            throw std::invalid_argument("unexpected argument: " + arguments[i]);
    }
    if (line.key.empty())
        throw std::invalid_argument("no key");
    return line;
}

UpdateServerLib::V3::PackageInfo ReadDescription(const std::string& path) {
    std::string text;
    UpdateServerLib::ReadInPieces(path, [&](std::string_view piece) { text += piece; });

    static const std::regex kPlaceholder("@[A-Z]+@");
    if (std::smatch found; std::regex_search(text, found, kPlaceholder))
        throw std::runtime_error(path + " still has " + found.str() + ", which is to be filled in");
    UpdateServerLib::V3::PackageInfo package;
    ParsePackageInfoXml(text, package, true);
    return package;
}

/// Whether PCs with that file can be updated; if so, it prints the path of the private key.
void CheckPublisherFile(const std::string& path) try {
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("it can't be read");
    std::stringstream text;
    text << file.rdbuf();
    if (text.str().find("PRIVATE KEY-----") != std::string::npos)
        throw std::runtime_error(
            "it holds a private key, which every PC would get. Only the public half belongs there");
    const Publisher publisher = ReadPublisher(text);
    UpdateServerLib::CheckPublisher(publisher);
    std::cout << publisher.privateKeyFile << '\n';
} catch (const std::exception& error) {
    throw std::runtime_error(path + ": " + error.what());
}

} // namespace

int main(int argc, char** argv) try {
    if (argc == 3 && std::string_view(argv[1]) == "--check") {
        CheckPublisherFile(argv[2]);
        return 0;
    }
    umask(022); // a web server must read what is published
    const CommandLine line = ParseCommandLine({argv + 1, argv + argc});
    const UpdateServerLib::PackageSigner signer(line.key);
    PackageMaker::ServerTree(line.tree, signer)
        .Publish(ReadDescription(line.description), line.folder, line.deltaCount);
    return 0;
} catch (const std::invalid_argument& error) {
    std::cerr << "packagemaker: " << error.what() << '\n' << kUsage << '\n';
    return 2;
} catch (const std::ios_base::failure&) {
    // It doesn't tell the reason, which is mostly a full disk.
    std::cerr << "packagemaker: can't read or write a file: " << std::strerror(errno) << '\n';
    return 1;
} catch (const std::exception& error) {
    std::cerr << "packagemaker: " << error.what() << '\n';
    return 1;
}
