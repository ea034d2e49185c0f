#include "platform/net/Mail.h"

#include "platform/text/CodePages.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <cstdlib>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {

fs::path WriteProgram(const std::string& name, const std::string& script) {
    const fs::path program = Testing::WriteScratchFile(name, "#!/bin/sh\n" + script);
    fs::permissions(program, fs::perms::owner_all);
    return program;
}

TEST(Mail, ALetterReachesTheMailProgramWholeOrTheFailureIsTold) {
    Testing::InFreshProcess([] {
        const fs::path layer = Testing::WriteScratchFile("Кафе $(id).kmz", "PK");
        const MapiMessage message{L"Слой", L"Линия \"`id`\" & 1", Platform::FromUtf8(layer.string())};
        const fs::path letters = Testing::ScratchFolder() / "letters";
        mkfifo(letters.c_str(), 0600);
        std::fstream pipe(letters);
        // xdg-email calls it in place of the user's mail program.
        setenv("MAILER", WriteProgram("mailer", "echo \"$1\" >~/letters\n").c_str(), 1);
        EXPECT_EQ(MAPISendMail(message), SUCCESS_SUCCESS);
        std::string letter;
        std::getline(pipe, letter);
        EXPECT_THAT(letter, testing::AllOf(testing::StartsWith("mailto:?subject=%D0%A1%D0%BB%D0%BE%D0%B9&body="),
                                           testing::HasSubstr("%20%22%60id%60%22%20%26%201&attach=/"),
                                           testing::EndsWith("%D0%9A%D0%B0%D1%84%D0%B5%20%24%28id%29.kmz")));

        setenv("PATH", WriteProgram("bin/xdg-email", "exit 4\n").parent_path().c_str(), 1);
        EXPECT_EQ(MAPISendMail(message), MAPI_E_FAILURE);
        setenv("PATH", Testing::ScratchFolder().c_str(), 1);
        EXPECT_EQ(MAPISendMail(message), MAPI_E_NOT_SUPPORTED);
    });
}

} // namespace
