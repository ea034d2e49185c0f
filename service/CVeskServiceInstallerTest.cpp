#include "service/CVeskServiceInstaller.h"

#include "platform/objects/Bstr.h"
#include "platform/objects/TypeLibrary.h"

#include <gtest/gtest.h>

namespace {

using VeskInstallServiceLib::IVeskServiceInstaller;

TEST(CVeskServiceInstaller, LeavesErrorInformationAloneWhenAnArgumentIsBad) {
    const auto installer = MakeObject<CVeskServiceInstaller>();
    const Bstr path(L"/none");
    SetErrorInfo(0, Platform::MakeErrorInfo(L"earlier").Get());
    EXPECT_EQ(installer->InstallPackage(nullptr, path.Get(), path.Get()), E_INVALIDARG);
    EXPECT_EQ(installer->InstallPackage(path.Get(), nullptr, path.Get()), E_INVALIDARG);
    EXPECT_EQ(installer->InstallPackage(path.Get(), path.Get(), nullptr), E_INVALIDARG);
    EXPECT_EQ(Platform::TakeErrorDescription(), L"earlier");
}

TEST(CVeskServiceInstaller, CanBeCalledByNumber) {
    Platform::AddTypeLibrary(VeskInstallServiceLib::GetTypeLibrary());
    const auto dispatch = MakeObject<CVeskServiceInstaller>().As<IDispatch>();
    const Variant none[] = {L"/none", L"/none", L"/none"};
    const std::vector<VARIANT> arguments(std::begin(none), std::end(none));
    EXPECT_EQ(dispatch->Invoke(0x60020000, arguments, nullptr), E_FAIL);
    EXPECT_EQ(Platform::TakeErrorDescription(), L"Не найден файл MSI");
    EXPECT_EQ(dispatch->Invoke(0x60020000, {}, nullptr), DISP_E_BADPARAMCOUNT);
    EXPECT_EQ(dispatch->Invoke(0x60020003, {}, nullptr), DISP_E_MEMBERNOTFOUND);
}

TEST(CVeskServiceInstaller, SupportsErrorInformationForItsInterfaceOnly) {
    const auto errors = MakeObject<CVeskServiceInstaller>().As<ISupportErrorInfo>();
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(IVeskServiceInstaller::kIid), S_OK);
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(IDispatch::kIid), S_FALSE);
}

} // namespace
