#include "plugins/layers/tree/Mailing.h"

#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace LumoLayer;
using Platform::FromUtf8;

TEST(Mailing, AttachmentsAreNewFilesOfTheFolderWhateverTheLayersName) {
    const std::wstring folder = FromUtf8(Testing::ScratchFolder().string());
    const std::pair<const wchar_t*, std::wstring> cases[] = {
        {L"Маршрут", L"Маршрут.kmz"},
        {L"Маршрут", L"Маршрут2.kmz"},
        {L"Маршрут", L"Маршрут3.kmz"},
        {L"../../etc/кафе\\бар\n", L".._.._etc_кафе_бар_.kmz"},
        {L"а,б',to='c", L"а_б__to=_c.kmz"},
        {L"", L".kmz"},
        {L"..", L"...kmz"},
    };
    for (const auto& [name, file] : cases) {
        EXPECT_EQ(NewAttachmentPath(folder, name), folder + L'/' + file);
        Testing::WriteScratchFile(Platform::ToUtf8(file), "");
    }
    const std::wstring path = NewAttachmentPath(folder, std::wstring(300, L'ж'));
    Testing::WriteScratchFile(Platform::ToUtf8(path.substr(folder.size() + 1)), "");
}
