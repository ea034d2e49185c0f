#include "platform/programs/Programs.h"

#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/SpawnProgram.h"
#include "platform/sync/Sync.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <csignal>
#include <cstdlib>
#include <future>
#include <gmock/gmock.h>
#include <set>
#include <sstream>

using namespace Platform;
namespace fs = std::filesystem;

namespace {

TEST(Programs, ACommandLineIsSplitAtBlanksOutsideQuotes) {
    const std::pair<const wchar_t*, std::vector<std::string>> cases[] = {
        {L"", {}},
        {L"  vesk  -a\tb ", {"vesk", "-a", "b"}},
        {LR"("C:\My Folder\vesk.exe" -x)", {R"(C:\My Folder\vesk.exe)", "-x"}},
        {LR"("C:\Vesk\" "")", {R"(C:\Vesk\)", ""}},
        {LR"(vesk "Базарная улица" "say \"yes\"" $(x);'y z')",
         {"vesk", "Базарная улица", "say \"yes\"", "$(x);'y", "z'"}},
    };
    for (const auto& [line, parts] : cases)
        EXPECT_EQ(SplitCommandLine(line), parts) << ToUtf8(line);
}

TEST(Programs, AStartedProgramIsSignalledAtItsEnd) {
    const fs::path program = Testing::WriteScratchFile("my program", "#!/bin/sh\necho \"$2\" >\"$1\"\n");
    fs::permissions(program, fs::perms::owner_all);
    const std::string result = Testing::ScratchFolder() / "result";
    std::wstring line = FromUtf8('"' + program.string() + ".EXE\" \"" + result + "\" 'a;b'");

    PROCESS_INFORMATION process{};
    ASSERT_TRUE(CreateProcessW(nullptr, line.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process));
    EXPECT_EQ(WaitForSingleObject(process.hProcess, INFINITE), WAIT_OBJECT_0);
    EXPECT_TRUE(CloseHandle(process.hProcess));
    EXPECT_EQ(Testing::ReadBytes(result), "'a;b'\n");

    std::wstring missing = L"/no/such/program";
    EXPECT_FALSE(
        CreateProcessW(nullptr, missing.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

TEST(Programs, AStartedProgramEndsWhenItsReaderHasGone) {
    const fs::path program = Testing::WriteScratchFile("write", "#!/bin/sh\nkill -PIPE $$\n");
    fs::permissions(program, fs::perms::owner_all);
    const auto before = signal(SIGPIPE, SIG_IGN);
    std::promise<int> exitCode;
    ASSERT_NE(SpawnProgram({program}, [&](int code) { exitCode.set_value(code); }), 0);
    EXPECT_EQ(exitCode.get_future().get(), -1);
    signal(SIGPIPE, before);
}

TEST(Programs, AStartedProgramWritesIntoThisOnesOutputOnlyWhenItInheritsThat) {
    const fs::path program = Testing::WriteScratchFile(
        "where", "#!/bin/sh\nfound=$(readlink /proc/$$/fd/1 /proc/$$/fd/2)\necho \"$found\" >$1\n");
    fs::permissions(program, fs::perms::owner_all);
    const auto outputs = [&](BOOL inherits) {
        const std::string result = Testing::ScratchFolder() / "outputs";
        std::wstring line = FromUtf8(program.string() + ' ' + result);
        PROCESS_INFORMATION process{};
        CreateProcessW(nullptr, line.data(), nullptr, nullptr, inherits, 0, nullptr, nullptr, nullptr, &process);
        WaitForSingleObject(process.hProcess, INFINITE);
        CloseHandle(process.hProcess);
        return Testing::ReadBytes(result);
    };
    EXPECT_EQ(outputs(FALSE), "/dev/null\n/dev/null\n");
    EXPECT_EQ(outputs(TRUE), fs::read_symlink("/proc/self/fd/1").string() + '\n' +
                                 fs::read_symlink("/proc/self/fd/2").string() + '\n');
}

TEST(Programs, AStartedProgramGetsTheDesktopsEnvironment) {
    const fs::path program = Testing::WriteScratchFile("show", "#!/bin/sh\ncat /proc/$$/environ >\"$1\"\n");
    fs::permissions(program, fs::perms::owner_all);
    const std::string result = Testing::ScratchFolder() / "environment";
    std::wstring line = FromUtf8(program.string() + ' ' + result);
    PROCESS_INFORMATION process{};
    ASSERT_TRUE(CreateProcessW(nullptr, line.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process));
    WaitForSingleObject(process.hProcess, INFINITE);
    CloseHandle(process.hProcess);

    const auto ofLibraries = [](const std::string& environment) {
        std::set<std::string> found;
        std::istringstream entries(environment);
        for (std::string entry; std::getline(entries, entry, '\0');)
            if (entry.starts_with("LANGUAGE=") || entry.starts_with("GDK_"))
                found.insert(entry);
        return found;
    };
    EXPECT_EQ(ofLibraries(Testing::ReadBytes(result)), ofLibraries(Testing::ReadBytes("/proc/self/environ")));
}

/// It starts a copy of itself, which then replaces its own file.
TEST(Programs, AReplacedProgramStillKnowsItsPath) {
    constexpr char kCopy[] = "VESK_TEST_COPY";
    const auto ownPath = [] {
        return ToUtf8(AskText([](DWORD size, wchar_t* path) { return GetModuleFileNameW(nullptr, path, size); }));
    };
    if (const char* copy = std::getenv(kCopy)) {
        const fs::path other = Testing::WriteScratchFile("other", "");
        fs::rename(other, copy);
        EXPECT_EQ(ownPath(), copy);
        return;
    }

    const fs::path copy = Testing::ScratchFolder() / "copy (deleted)";
    fs::copy_file(ownPath(), copy);
    setenv(kCopy, copy.c_str(), 1);
    const std::string libraries = Testing::BuildPath("bin");
    EXPECT_EQ(std::system(("LD_LIBRARY_PATH='" + libraries + "' '" + copy.string() +
                           "' --gtest_filter=Programs.AReplacedProgramStillKnowsItsPath >/dev/null")
                              .c_str()),
              0);
    unsetenv(kCopy);
}

} // namespace
