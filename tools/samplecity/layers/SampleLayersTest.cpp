#include "tools/samplecity/layers/SampleLayers.h"

#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace SampleCity {

TEST(SampleLayersTest, HaveEveryKindOfObjectInTheNamedCity) {
    for (std::uint32_t seed = 1; seed <= 5; ++seed) {
        WriteLayers(MakeCity(Size::Town, seed, seed), L"Ям & Ко", {}, Testing::ScratchFolder() / "to", "town");
        const std::string archive = Testing::ReadBytes(Testing::ScratchFolder() / "to/town.kmz");
        for (const wchar_t* text :
             {L"<mapName>Ям &amp; Ко</mapName>", L"<Folder id=\"0\">", L"<Folder id=\"1\">", L"<Placemark id=\"2\">",
              L"<Placemark id=\"3\">", L"<Placemark id=\"4\">", L"<Address>Россия,", L"<TimeSpan>"})
            EXPECT_NE(archive.find(::Platform::ToUtf16Bytes(text)), archive.npos) << ::Platform::ToUtf8(text);
    }
}

} // namespace SampleCity
