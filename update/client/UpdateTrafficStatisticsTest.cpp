#include "update/client/UpdateTrafficStatistics.h"

#include "core/text/Conversion.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/dialog/FileQuestions.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace {

std::string Download(const std::string& fullName, const std::string& begin, const std::string& end) {
    return "<record_download><pkg_name>" + fullName + "</pkg_name><file_name>f</file_name><bytes_begin>" + begin +
           "</bytes_begin><bytes_end>" + end + "</bytes_end><time>t</time></record_download>\n";
}

std::string Installation(const std::string& fullName, const std::string& fields, const std::string& time) {
    return "<record_installed><pkg_name>" + fullName + "</pkg_name>" + fields + "<time>" + time +
           "</time></record_installed>\n";
}

/// Saves the journal's table there, and returns the text of the message that then stands.
std::wstring Save(const std::string& journal, const std::filesystem::path& table) {
    const std::wstring path = AnsiToWide(Testing::WriteScratchFile("journal.txt", journal).native());
    TestDrive drive;
    WindowThread program;
    program.Start([path] { UpdateTrafficStatistics(path).WriteUpdateTrafficCsv(); });
    EXPECT_TRUE(Platform::AnswerFileQuestion(table));
    drive.Settle();

    const HWND message = FindWindowW(nullptr, L"Velm");
    if (!message)
        return {};
    const std::wstring text = GetDlgItemTextW(message, kMessageBoxTextId);
    drive.CloseWindow(message);
    return text;
}

TEST(UpdateTrafficStatisticsTest, EachInstallationHasItsLineTheNewestFirst) {
    const std::string city = "<is_update>true</is_update><pkg_title>Ольховец; \"север\"</pkg_title>";
    const std::string journal =
        Download("City-02.01.2012", "0", "1000") + Download("City-02.01.2012", "1000", "2048") +
        Installation("City-02.01.2012", city + "<issue_date>02.01.2012</issue_date>", "05.01.2012 9:07:00") +
        Download("City-02.01.2012", "0", "999") + "<damaged\n" + Download("City-02.01.2012", "0", "many") +
        Download("no name", "0", "5") + Installation("Other-1", "<is_update>true</is_update>", "05.01.2012 9:07:00") +
        Installation("City-02.01.2012", city, "06.01.2012 23:59:59") + Download("Walks-1.0", "5", "10") +
        Installation("Walks-1.0", "<is_update>false</is_update><pkg_title>\"А\"</pkg_title>", "04.01.2012 0:00:00") +
        Installation("Plain-2", "<is_update>false</is_update><pkg_title>Б</pkg_title><issue>7</issue>", "today") +
        Download("Never-1.0", "0", "7");

    const std::filesystem::path table = Testing::ScratchFolder() / "table.csv";
    EXPECT_EQ(Save(journal, table), L"");
    EXPECT_EQ(Testing::ReadBytes(table), "Обновление;\"Ольховец; \"\"север\"\"\";'январь 2012';06.01.2012;999 Б\r\n"
                                         "Обновление;\"Ольховец; \"\"север\"\"\";'январь 2012';05.01.2012;2.0 КБ\r\n"
                                         "Загрузка;\"\"А\"\";'1.0';04.01.2012;5 Б\r\n"
                                         "Загрузка;Б;'7';30.12.1899;0 Б\r\n");
}

TEST(UpdateTrafficStatisticsTest, TheUserLearnsThatAFileCannotBeWritten) {
    EXPECT_EQ(Save("", Testing::ScratchFolder() / "absent/table.csv"), L"Ошибка при сохранении файла");
}

} // namespace
