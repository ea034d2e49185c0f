#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace fs = std::filesystem;

namespace {

const std::string kId = " {00000000-0000-0000-0000-000000000001}\n";

/// What the generator says to these declarations beside a library's.
std::string Generate(const std::string& declarations) {
    Testing::WriteScratchFile("Library.idl", "library Test 1.0 {00000000-0000-0000-0000-000000000000}");
    Testing::WriteScratchFile("Own.idl", declarations);
    const std::string command = "cd '" + Testing::ScratchFolder().string() + "' && python3 -B '" +
                                Testing::SourcePath("api/idl/generator/generate.py").string() +
                                "' out Library.idl Own.idl 2>said";
    const bool failed = std::system(command.c_str()) != 0;
    const std::string said = Testing::ReadBytes(Testing::ScratchFolder() / "said");
    EXPECT_EQ(failed, !said.empty());
    return said;
}

TEST(Generator, TellsWhereADeclarationIsWrong) {
    const std::pair<std::string, const char*> cases[] = {
        {"interface IOne\n", "Own.idl:1: IOne needs an id"},
        {"library Two" + kId, "Own.idl:1: Two needs a version"},
        {"interface IOne" + kId + "interface ITwo" + kId, "Own.idl:2: the name or id is taken at Own.idl:1"},
        {"interface IOne" + kId + "    get INone Other", "Own.idl:2: unknown type INone"},
        {"interface IOne" + kId + "    method Set(long)", "Own.idl:2: expected a parameter"},
        {"dispatch IOne" + kId + "    prop long Size", "Own.idl:2: the property needs a number"}};
    for (const auto& [declarations, complaint] : cases)
        EXPECT_THAT(Generate(declarations), testing::StartsWith(complaint));
}

TEST(Generator, LeavesUnchangedFilesAlone) {
    const fs::path out = Testing::ScratchFolder() / "out";
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::hours(1);
    EXPECT_EQ(Generate("interface IOne" + kId), "");
    for (const char* header : {"Library.h", "Own.h"})
        fs::last_write_time(out / header, longAgo);
    const auto before = fs::last_write_time(out / "Library.h");

    EXPECT_EQ(Generate("interface ITwo" + kId), "");
    EXPECT_EQ(fs::last_write_time(out / "Library.h"), before);
    EXPECT_NE(fs::last_write_time(out / "Own.h"), before);
}

} // namespace
