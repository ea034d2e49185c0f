#include "update/client/PackageRestartCheck.h"

#include "api/host/PluginManagerImpl.h"
#include "api/host/RootObject.h"
#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"

#include <gtest/gtest.h>

using Testing::kFirstIssue;
using Testing::kSecondIssue;

namespace {

using namespace VeskCore;

/// The town is open. Three packages are on offer, and none is installed.
class PackageRestartCheckTest : public testing::Test {
protected:
    PackageRestartCheckTest() {
        Testing::ClearStore();
        for (const std::string& name : {kSecondIssue, std::string("Sosnovka-01.12.2011"), std::string("Walks-1.0")})
            copy_file(Testing::SampleFile("download/" + name + ".info"),
                      Testing::InFolder(UpdateUtil::GetInfoDir(), name + ".info"));

        PutTownInPlace();
        const auto base =
            Ask(Ask(root, &IVesk::get_BaseCollection), &IBaseCollection::FindBase, AnsiToWide(town.native()));
        Ask(root, &IVesk::GetBaseView, base.Get(), VARIANT_TRUE, VARIANT_FALSE);
    }

    ~PackageRestartCheckTest() override { CloseTown(); }

    /// As the installer does.
    void PutTownInPlace() const {
        const std::filesystem::path draft = Testing::ScratchFolder() / "draft";
        copy_file(Testing::SampleTownPath(), draft);
        rename(draft, town);
    }

    void CloseTown() {
        OpenFrames::Instance().ForEachBaseView([](BaseViewThreadContext& view) { view.ReleaseFrame(true); });
        VeskApp::Instance().RunUntilIdle();
    }

    bool NeedsRestart(const std::string& fullName) {
        engine.GetPackagesCatalog()->Refresh();
        return MakePackageRestartCheck(UpdateServerLib::V3::PackageParsedName(fullName),
                                       *engine.GetPackagesCatalog()->GetSnapshot())
            ->IsRestartNeeded();
    }

    const std::filesystem::path town = Testing::ScratchFolder() / "town.jqdat";
    TestDrive drive;
    UpdateUtil::UpdateUtilContext engine{{}, {}};
    const ComPtr<IVesk> root = CreateInternalRoot();
};

TEST_F(PackageRestartCheckTest, OnlyACityNeedsOneWhoseFileWasOpenWhateverItsTitle) {
    Testing::InstallSample(kFirstIssue);
    EXPECT_FALSE(NeedsRestart(kSecondIssue)) << "the open file is another";
    PutTownInPlace();
    EXPECT_TRUE(NeedsRestart("Sosnovka-01.12.2011"));
    EXPECT_FALSE(NeedsRestart(kSecondIssue)) << "it is told once";
    EXPECT_TRUE(NeedsRestart("Unknown-1.0"));

    CloseTown();
    PutTownInPlace();
    EXPECT_FALSE(NeedsRestart(kSecondIssue));
}

TEST_F(PackageRestartCheckTest, APluginNeedsOneUnlessTheUserHasDisabledIt) {
    const std::string descriptor =
        "<vesk_plugin_info><module_com progid='none'/><tag>walks</tag><name>Прогулки</name></vesk_plugin_info>";
    const std::wstring path = AnsiToWide(Testing::WriteScratchFile("Plugins/walks.jqxpi", descriptor).native());
    PluginManagerImpl* plugins = nullptr;
    OpenFrames::Instance().ForEachBaseView([&](BaseViewThreadContext& view) { plugins = view.GetPluginManagerImpl(); });
    ASSERT_TRUE(plugins);
    plugins->LoadPlugins(AnsiToWide((Testing::ScratchFolder() / "Plugins").native()));

    plugins->SetPluginEnabled(path, false);
    EXPECT_TRUE(NeedsRestart("Walks-1.0")) << "a first installation";
    Testing::InstallSample("Walks-1.0");
    EXPECT_FALSE(NeedsRestart("Walks-1.0"));
    plugins->SetPluginEnabled(path, true);
    EXPECT_TRUE(NeedsRestart("Walks-1.0"));
}

} // namespace
