#include "plugins/lan/api/JQRasters.h"

#include "platform/files/FileContent.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/Resources.h"
#include "platform/text/CodePages.h"
#include "plugins/lan/api/base64_ansi.h"
#include "plugins/shared/api/HostValues.h"
#include "plugins/shared/text/LatinCase.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

HMODULE OwnModule() {
    static constexpr char kPlace = 0;
    return Platform::ModuleAt(&kPlace);
}

} // namespace

ComPtr<IUnknown> TRaster::GetUnk() const {
    return m_bag ? ComPtr<IUnknown>(m_bag) : TJQRaster::GetUnk();
}

void TRaster::Read(IVeskObjectFactory2* factory, std::string_view file, bool createBag) {
    Raster = nullptr;
    m_bag = nullptr;
    ApiCall([&] {
        if (createBag)
            m_bag = RasterBagFromBytes(factory, file);
        else
            Raster = RasterFromBytes(factory, file);
        if (m_bag)
            Raster = Ask(m_bag, &IRasterBag::get_Item, 0);
    });
}

void TRaster::Initialize(IVeskObjectFactory2* factory, std::span<const BYTE> stream, bool createBag) {
    Read(factory, {reinterpret_cast<const char*>(stream.data()), stream.size()}, createBag);
}

void TRaster::Initialize(IVeskObjectFactory2* factory, HBITMAP graphic) {
    Raster = nullptr;
    m_bag = nullptr;
    if (const auto creator = QueryAs<IVeskObjectFactoryDeprecated>(factory))
        creator->CreateRasterFromHandle(graphic, Raster.Receive());
}

void TRaster::Initialize(IVeskObjectFactory2* factory, HCURSOR icon) {
    Raster = nullptr;
    m_bag = nullptr;
    ApiCall([&] {
        const auto creator = QueryAs<IVeskObjectFactoryDeprecated>(factory);
        const auto raster = Ask(creator, &IVeskObjectFactoryDeprecated::CreateRasterFromIcon, icon);
        const auto bag = Ask(factory, &IVeskObjectFactory::CreateRasterBag);
        Tell(bag, &IRasterBag::Add, raster);
        Raster = raster;
        m_bag = bag;
    });
}

void TRaster::Initialize(IVeskObjectFactory2* factory, const std::wstring& fileName) {
    const auto file = Platform::ReadFileContent(fileName);
    if (!file)
        throw std::runtime_error("can't read " + Platform::ToUtf8(fileName));
    Read(factory, *file, fileName.size() >= 4 && EqualNoLatinCase(fileName.substr(fileName.size() - 4), L".ico"));
}

void TRaster::Initialize(IVeskObjectFactory2* factory, const std::wstring& resName, const wchar_t* resType) {
    const auto resource = Platform::ResourceBytes(OwnModule(), resName.c_str(), resType);
    if (resource.empty())
        throw std::runtime_error("there is no resource " + Platform::ToUtf8(resName));
    Initialize(factory, resource, resType == RT_ICON);
}

void TRaster::Initialize(IVeskObjectFactory2* factory, std::string_view base64) {
    Read(factory, Base64ToStr(base64), false);
}

} // namespace LumoLan
