#include "core/registry/RegistryRead.h"
#include "platform/text/CodePages.h"
#include "testing/Eventually.h"
#include "testing/SessionBus.h"
#include "testing/TestFiles.h"
#include "vesk/testing/Process.h"

#include <boost/algorithm/string.hpp>
#include <gmock/gmock.h>

#include <fstream>

namespace fs = std::filesystem;

namespace {

using Words = std::vector<std::string>;
using testing::IsEmpty;

testing::AssertionResult Succeeds(const Words& command) {
    Process process(command, {}, "/");
    return process.Wait() == 0 ? testing::AssertionSuccess() : testing::AssertionFailure() << process.Output();
}

/// The fields of the first row of a table of the sample town.
Words FirstRow(const std::string& table) {
    std::ifstream rows(Testing::SampleTownDump() / (table + ".tsv"));
    std::string line;
    std::getline(std::getline(rows, line), line);
    Words fields;
    return boost::split(fields, line, boost::is_any_of("\t"));
}

/// The real program, registered in empty settings, and a bus that can start it.
class Server : public testing::Test {
protected:
    void SetUp() override {
        // The last test's program may still be saving its own.
        for (const char* settings : {".config", ".machine", ".local"})
            ASSERT_TRUE(Testing::Eventually([&] {
                std::error_code failure;
                fs::remove_all(home / settings, failure);
                return !failure;
            }));
        ASSERT_TRUE(Succeeds({program, "-RegServer"}));
    }

    /// Plays a scenario of testing/client.py.
    testing::AssertionResult Play(Words scenario) const {
        const Testing::SessionBus bus;
        scenario.insert(scenario.begin(), client);
        return Succeeds(scenario);
    }

    /// Plays the steps of a user, among which CLIENT stands for that script, and GUEST for testing/guest.py.
    testing::AssertionResult Drive(std::string steps) const {
        boost::replace_all(steps, "CLIENT", client);
        boost::replace_all(steps, "GUEST", Testing::SourcePath("vesk/testing/guest.py").string());
        const fs::path script = Testing::WriteScratchFile("steps.drive", steps);
        return Succeeds({Testing::BuildPath("bin/probe"), town, "drive", script, "--bus", "--out", home});
    }

    /// Bytes and times of all that registration writes.
    std::vector<std::pair<std::string, fs::file_time_type>> WrittenFiles() const {
        std::vector<std::pair<std::string, fs::file_time_type>> files;
        for (const fs::path& file :
             {serviceFile, home / ".config/vesk/registry.db", home / ".machine/vesk/registry.db"})
            if (fs::exists(file))
                files.emplace_back(Testing::ReadBytes(file), fs::last_write_time(file));
        return files;
    }

    static std::string RegisteredCommand() {
        const wchar_t* key = L"CLSID\\{1FE40EA0-BCD0-4235-B5F1-72123E3BA724}\\LocalServer32";
        return Platform::ToUtf8(VeskCommon::RegistryRead(HKEY_CLASSES_ROOT, key).GetString(L""));
    }

    const fs::path home = Testing::ScratchFolder();
    const fs::path serviceFile = home / ".local/share/dbus-1/services/VeskCore.Vesk.service";
    const fs::path program = fs::canonical(Testing::BuildPath("bin/vesk"));
    const std::string client = Testing::SourcePath("vesk/testing/client.py");
    const std::string town = Testing::WriteScratchFile("town.jqdat", Testing::ReadBytes(Testing::SampleTownPath()));
};

/// The names of the keys directly below.
std::vector<std::wstring> KeysBelow(HKEY root, const std::wstring& path) {
    std::vector<std::wstring> found;
    HKEY key = nullptr;
    if (RegOpenKeyExW(root, path.c_str(), 0, KEY_READ, &key) != ERROR_SUCCESS)
        return found;
    wchar_t name[256];
    for (DWORD index = 0; RegEnumKeyW(key, index, name, std::size(name)) == ERROR_SUCCESS; ++index)
        found.push_back(name);
    RegCloseKey(key);
    return found;
}

TEST_F(Server, RegistersOnceAndAnewWhenItHasMoved) {
    EXPECT_EQ(RegisteredCommand(), '"' + program.string() + '"');
    const auto written = WrittenFiles();
    EXPECT_TRUE(Succeeds({program, "/regserver"}));
    EXPECT_TRUE(WrittenFiles() == written);

    fs::remove(serviceFile);
    EXPECT_TRUE(Succeeds({program, "-RegServer"}));
    EXPECT_TRUE(fs::exists(serviceFile));

    const fs::path copy = home / "Ann's \"100%\" $copy" / "vesk";
    fs::create_directories(copy.parent_path());
    fs::copy_file(program, copy);
    fs::copy_file(program.parent_path() / "libvesk-platform.so", copy.parent_path() / "libvesk-platform.so");
    EXPECT_TRUE(Succeeds({copy, "-RegServer"}));
    EXPECT_EQ(RegisteredCommand(), '"' + copy.string() + '"');
    EXPECT_TRUE(Play({"started_from", copy}));
}

TEST_F(Server, UnregistersWithoutATrace) {
    EXPECT_TRUE(Succeeds({program, "-UnregServer"}));
    EXPECT_FALSE(fs::exists(serviceFile));
    for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE}) {
        for (const std::wstring& shared : KeysBelow(root, L"Software\\Classes")) {
            EXPECT_THAT(shared, testing::AnyOf(L"AppID", L"CLSID", L"Interface", L"TypeLib"));
            EXPECT_THAT(KeysBelow(root, L"Software\\Classes\\" + shared), IsEmpty());
        }
    }
    EXPECT_TRUE(Succeeds({program, "-UnregServer"}));
}

TEST_F(Server, AScriptStartsItAndFindsAHouse) {
    const Words street = FirstRow("street"), address = FirstRow("address_elem");
    ASSERT_EQ(address[1], street[0]);
    EXPECT_TRUE(Play({"find_house", town, street[2], address[2], address[4]}));
}

TEST_F(Server, TheExampleScriptAgreesWithTheCitysDump) {
    EXPECT_TRUE(
        Play({"run_example", Testing::SourcePath("plugins/example/client.py"), town, Testing::SampleTownDump()}));
}

TEST_F(Server, ReadsACommandLineThatLivesInTheClient) {
    EXPECT_TRUE(Play({"pass_own_command_line", town}));
}

TEST_F(Server, CanBeIntrospected) {
    EXPECT_TRUE(Play({"follow_the_page", town}));
}

TEST_F(Server, EndsWhenItsOnlyClientIsKilled) {
    EXPECT_TRUE(Play({"kill_the_only_client", town}));
}

TEST_F(Server, EndsWhenNobodyCalls) {
    EXPECT_TRUE(Drive(R"(
        start -Embedding
        wait 9000
        run "CLIENT" await_name
        wait 2000
        expect-exit 0
    )"));
}

TEST_F(Server, AnswersAClientThatComesAsTheLastOneGoes) {
    EXPECT_TRUE(Play({"come_and_go"}));
}

TEST_F(Server, DoesNotWaitForEverForABlockedClient) {
    EXPECT_TRUE(Play({"pass_an_object_and_block"}));
}

TEST_F(Server, ForgetsAKilledClientAndStaysForAnother) {
    EXPECT_TRUE(Play({"kill_one_of_two_clients", town}));
}

TEST_F(Server, WhatAClientHasAddedGoesWithItAndCanBeAddedAgain) {
    EXPECT_TRUE(Drive(R"(
        spawn "GUEST" $CITY
        run "CLIENT" await_file Guest
        click "Вкладка Guest"
        expect "Кнопка Guest"
        rclick tag:Map.FreeArea
        await "Пункт Guest"
        key Esc

        run sh -c "kill -9 $(cat '$HOME/Guest'); rm '$HOME/Guest'"
        run "CLIENT" new_root
        run "CLIENT" expect_no_options $CITY Guest.Tab Guest.Group
        expect-not "Вкладка Guest"
        rclick tag:Map.FreeArea
        expect "Показать всю карту"
        expect-not "Пункт Guest"
        key Esc

        spawn "GUEST" $CITY
        run "CLIENT" await_file Guest
        click "Вкладка Guest"
        expect-count "Кнопка Guest" 1
    )"));
}

TEST_F(Server, AnEmptyTabIsItsMakersWhileHeLives) {
    EXPECT_TRUE(Play({"share_no_tabs", town}));
}

TEST_F(Server, WorksOnWhileAClientsCommandWaitsForItsUserAndWhileItSleeps) {
    EXPECT_TRUE(Drive(R"(
        spawn "GUEST" $CITY
        run "CLIENT" await_file Guest
        click "Вкладка Guest"
        click "Кнопка Guest"
        run "CLIENT" await_file Guest.asleep
        click "Меню"
        menu "Справка" "О программе"
        await "О программе"
        key Esc
        run touch $HOME/Guest.awake

        run sh -c "kill -STOP $(cat '$HOME/Guest') "
        run "CLIENT" redraw_map $CITY
        click "Меню"
        expect "Справка"
    )"));
}

TEST_F(Server, EndsWithItsLastWindowWhileAClientsCommandWaits) {
    EXPECT_TRUE(Drive(R"(
        spawn "GUEST" $CITY
        run "CLIENT" await_file Guest
        click "Вкладка Guest"
        click "Кнопка Guest"
        run "CLIENT" await_file Guest.asleep
        close
        wait 5100
        await-exit 0
    )"));
}

TEST_F(Server, AnswersNonsenseWithErrors) {
    EXPECT_TRUE(Play({"talk_nonsense", town}));
}

TEST_F(Server, TheViewOfAClosedWindowFailsAndTheOtherWorksOn) {
    EXPECT_TRUE(Drive(R"(
        spawn "CLIENT" watch_a_window_close $CITY
        run "CLIENT" await_file ready
        close
        wait 5100
        run "CLIENT" await_file done
    )"));
}

} // namespace
