#include "directory/plugins/PluginDirectory.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "core/text/Counts.h"
#include "core/text/StringResource.h"
#include "platform/objects/Object.h"
#include "strings/DirectoryText.h"

#include <algorithm>

using namespace VeskCore;

namespace {

/// No plug-in pushes the map out of the smallest window.
constexpr int kWidestColumn = 500;

class PluginDirectory final : public Object<Private::IDirectoryInternal> {
public:
    explicit PluginDirectory(ComPtr<IDirectoryCustom> directory) : m_directory(std::move(directory)) {}

    int GetMinWidth() override {
        LONG width = 0;
        return SUCCEEDED(m_directory->get_MinWidth(&width)) ? std::clamp<int>(width, 0, kWidestColumn) : 0;
    }

    ComPtr<IDirectorySearchCursor> Search(const ComPtr<ICriteriaSet>& criteria) override {
        return Ask(m_directory, &IDirectoryCustom::Search, criteria);
    }

    std::wstring FormatResultCount(int count) override {
        return PluralCountText(count, LoadStringResource(DirectoryText::kOneRecord),
                               LoadStringResource(DirectoryText::kTwoRecords),
                               LoadStringResource(DirectoryText::kFiveRecords), false);
    }

    void RestoreState(const Variant&) override {}
    void ResetState() override {}
    Variant GetState() override { return {}; }
    void Close() override {}

private:
    ComPtr<IDirectoryCustom> m_directory;
};

class HTMLViewCellFactory final : public Object<IDirectoryViewCellFactory> {};

/// One that names no factory is taken to mean HTML.
bool HasHTMLCells(IDirectoryCustom& directory) {
    ComPtr<IDirectoryViewCellFactory> factory;
    return FAILED(directory.get_ViewCellFactory(factory.Receive())) || !factory ||
           dynamic_cast<HTMLViewCellFactory*>(factory.Get());
}

} // namespace

ComPtr<Private::IDirectoryInternal> AdaptPluginDirectory(ComPtr<IDirectoryCustom> directory) {
    RequireArgument(directory && HasHTMLCells(*directory.Get()));
    return MakeObject<PluginDirectory>(std::move(directory));
}

ComPtr<IDirectoryViewCellFactory> CreateHTMLViewCellFactory() {
    return MakeObject<HTMLViewCellFactory>();
}
