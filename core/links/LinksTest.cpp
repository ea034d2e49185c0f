#include "core/links/ContactLinkWriter.h"
#include "core/links/ContactLinks.h"
#include "core/links/OpenUrl.h"
#include "core/links/testing/Opener.h"
#include "core/registry/RegistryWrite.h"
#include "core/text/Conversion.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace fs = std::filesystem;
using Testing::WriteProgram;

namespace {

TEST(Links, OnlyAddressesReachTheDesktop) {
    Testing::InFreshProcess([] {
        Testing::Opener opener;
        for (const wchar_t* refused :
             {L"", L"/bin/sh", L"./run", L"--help", L"file:///bin/sh", L"C:\\run.exe", L"javascript:x"})
            OpenUrl(refused);
        const std::pair<const wchar_t*, const char*> cases[] = {
            {L"https://сайт.рф/?a=1&b=%20#c", "https://сайт.рф/?a=1&b=%20#c"},
            {L" www.example.ru:8080/a ", "http://www.example.ru:8080/a"},
            {L"http://x/\" --run `id`\n'", "http://x/%22%20--run%20%60id%60%0A%27"},
        };
        for (const auto& [address, argument] : cases) {
            OpenUrl(address);
            EXPECT_EQ(opener.Next(), argument);
        }
        OpenSkype(L"name");
        EXPECT_EQ(opener.Next(), "skype:name");
        OpenCallTo(L"+7383");
        EXPECT_EQ(opener.Next(), "callto:+7383");

        EXPECT_FALSE(OpenIcqContact(L"1\nUIN=2") || OpenIcqContact(L""));
        ASSERT_TRUE(OpenIcqContact(L"123456"));
        const fs::path file = opener.Next();
        EXPECT_EQ(file.extension(), ".uin");
        EXPECT_EQ(Testing::ReadBytes(file), "[ICQ Message User]\r\nUIN=123456\r\n");
    });
}

TEST(Links, ALetterTakesItsTextsAlongButNoFiles) {
    Testing::InFreshProcess([] {
        Testing::Opener opener;
        const std::pair<const wchar_t*, const char*> cases[] = {
            {L"mailto:a@b.ru,o'c@d.ru;e@f.ru?CC=g@h.ru&bcc=i@j.ru&to=k@l.ru&In-Reply-To=%3Cm@n%3E",
             "mailto:a@b.ru,o%27c@d.ru%3Be@f.ru?CC=g@h.ru&bcc=i@j.ru&to=k@l.ru&In-Reply-To=%3Cm@n%3E"},
            {L"MailTo:?subject=Заказ №1&amp;body=%D0%94%D0%B0", "MailTo:?subject=Заказ%20№1&body=%D0%94%D0%B0"},
            {L"mailto:a@b.ru?attach=/a&Subject=c&%61ttach=/a&body=d&ATTACHMENT=/a&amp;attach=/a",
             "mailto:a@b.ru?Subject=c&body=d"},
            {L"mailto:a@b.ru&attach=/a", "mailto:a@b.ru%26attach=/a"},
            {L"mailto:a@b.ru?subject=c;attach=/a?attach=/a,attachment=/a",
             "mailto:a@b.ru?subject=c%3Battach=/a%3Fattach=/a%2Cattachment=/a"},
            {L"mailto:a',attachment='/a?to=b%27%2cattachment=%27/a&cc=c;attach=/a'",
             "mailto:a%27%20,attachment=%27/a?to=b%27%20,attachment=%27/a&cc=c%3Battach=/a%27%20"},
            {L"mailto:a'%0D%5C,attachment='/a?to=b%5C047,attachment=/a&cc=c%27%00,attachment='/a&bcc=d%27%0,attach='/a",
             "mailto:a%27%20,attachment=%27/a?to=b047,attachment=/a&cc&bcc"},
        };
        for (const auto& [address, letter] : cases) {
            OpenUrl(address);
            EXPECT_EQ(opener.Next(), letter);
        }
    });
}

TEST(Links, HandlersComeFromTheDesktopOrTheRegistry) {
    Testing::InFreshProcess([] {
        setenv("XDG_DATA_DIRS", Testing::ScratchFolder().c_str(), 1);
        setenv("XDG_CONFIG_DIRS", Testing::ScratchFolder().c_str(), 1);
        const fs::path phone = WriteProgram("phone", "");
        Testing::WriteScratchFile("applications/phone.desktop",
                                  "[Desktop Entry]\nType=Application\nName=Phone\nExec=" + phone.native() + " %u\n");
        Testing::WriteScratchFile(
            "mimeapps.list",
            "[Default Applications]\nx-scheme-handler/callto=phone.desktop\nx-scheme-handler/skype=phone.desktop\n");
        EXPECT_TRUE(CallToInstalled());
        EXPECT_TRUE(SkypeHandlerInstalled());
        EXPECT_FALSE(IcqHandlerInstalled());

        VeskCommon::RegistryWrite(HKEY_CLASSES_ROOT, L"MIME\\Database\\Content Type\\application/x-icq");
        EXPECT_TRUE(IcqHandlerInstalled());
        const fs::path dialler = WriteProgram("мой телефон", "");
        VeskCommon::RegistryWrite(HKEY_CLASSES_ROOT, L"callto\\shell\\open\\command")
            .SetString(L"", AnsiToWide('"' + dialler.native() + "\" %1"));
        EXPECT_TRUE(CallToInstalled());
        fs::permissions(dialler, fs::perms::owner_read);
        EXPECT_FALSE(CallToInstalled());
    });
}

TEST(Links, ACommandBeginsWithItsProgram) {
    EXPECT_EQ(ExtractExePath(L" \" /a b/c \" \"%1\""), L"/a b/c");
    EXPECT_EQ(ExtractExePath(L"/a/b\t%1"), L"/a/b");
    EXPECT_EQ(ExtractExePath(L"\"/a b"), L"\"/a");
    EXPECT_EQ(ExtractExePath(L" "), L"");
}

TEST(Links, PhonesAreWrittenForTheirContentType) {
    const auto written = [](bool link, bool html, bool icon, const ContactPhoneTexts& phone) {
        std::wostringstream output;
        ContactLinkWriter{link, html, icon, L"p.png", L"тел.", phone, output}.Write();
        return output.str();
    };
    const ContactPhoneTexts phone{L"2 3-3", L"2&nbsp;3&minus;3", L"+7\"2", L"<5>"};
    const std::wstring anchor = L"<a style=\"color:#1f91a2\" href=\"callto:+7&quot;2\">";
    EXPECT_EQ(written(true, true, true, phone), anchor + L"<img align=\"middle\" src=\"p.png\"></a>&nbsp;" + anchor +
                                                    L"2&nbsp;3&minus;3,&nbsp;доп.&nbsp;&lt;5&gt;</a>");
    EXPECT_EQ(written(false, true, false, {L"", L"<2>", L"", L""}), L"тел.&nbsp;&lt;2&gt;");
    EXPECT_EQ(written(true, false, false, phone), L"тел.  2 3-3, доп. <5>");
}

} // namespace
