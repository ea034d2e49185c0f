#pragma once

#include "platform/text/CodePages.h"
#include "plugins/layers/document/LayerReader.h"
#include "plugins/layers/document/LayerWriter.h"
#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/testing/TestHost.h"
#include "testing/TestFiles.h"

#include <filesystem>

namespace LumoLayer {

/// A document for the city "Город", whose files lie in an empty folder.
struct TestCity {
    explicit TestCity(const std::wstring& name = L"Город") {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "files");
        parser->FileManager().baseFolder = Path("");
        parser->FileManager().resourceFolder = L"files\\";
        parser->FileManager().proxySettings.proxyType = TRegRecord::kNoProxy;
        document = std::make_shared<TUIDocument>(TDocumentSurroundings{
            .view = view,
            .map = map,
            .parser = parser,
            .cityName = name,
            .defaultIcon = MakePicture("pin"),
            .documentIcon = MakePicture("layers"),
            .getIcon = [](int number) { return MakePicture(std::to_string(number)); },
            .infoController = Create<TJQMapInfoController>(),
            .onGroupReloaded = [this](TUIGroup& group) { reloaded += group.FName; },
        });
    }
    ~TestCity() { document->Close(); }

    LayerReader Reader() const { return LayerReader(*document); }
    LayerWriter Writer() const { return LayerWriter(*document); }

    std::wstring Path(std::string_view name) const { return Platform::FromUtf8((folder / name).string()); }
    std::wstring File(std::string_view name, std::string_view bytes) const {
        return Platform::FromUtf8(Testing::WriteScratchFile("document/" + std::string(name), bytes).string());
    }

    const std::filesystem::path folder = Testing::ScratchFolder() / "document";
    const ComPtr<TestView> hostView = MakeObject<TestView>();
    const ComPtr<TestMap> hostMap = MakeObject<TestMap>();
    TJQBaseView view{hostView};
    TJQMap map{hostMap, MakeObject<TestFactory>(), L"Город"};
    const std::shared_ptr<TKMLParser> parser = std::make_shared<TKMLParser>();
    std::shared_ptr<TUIDocument> document;
    /// The names of the groups.
    std::wstring reloaded;
};

} // namespace LumoLayer
