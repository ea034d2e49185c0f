#include "plugins/layers/start/SystemStart.h"

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/idl/Library.h"
#include "api/idl/Plugins.h"
#include "api/util/ApiCall.h"
#include "platform/files/Paths.h"
#include "platform/objects/Apartment.h"
#include "platform/objects/ClassObjects.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/programs/Programs.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/LumoLayer.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/frame/LayerFiles.h"
#include "plugins/layers/start/TStartForm.h"

using namespace VeskCore;
using Platform::EqualInAnyCase;

namespace LumoLayer {
namespace {

using Bases = std::vector<ComPtr<IBaseReference>>;

Bases KnownBases(IVesk& root) {
    Bases bases;
    const auto collection = Ask(&root, &IVesk::get_BaseCollection);
    const auto iterator = Ask(collection, &IBaseCollection::GetBaseIterator);
    while (auto base = Ask(iterator, &IBaseIterator::GetNext))
        bases.push_back(std::move(base));
    return bases;
}

/// Puts those of that name first. False when there are none.
bool PutFirst(Bases& bases, const std::wstring& city) {
    const auto isOfCity = [&](const auto& base) { return EqualInAnyCase(Ask(base, &IBaseReference::get_Name), city); };
    return std::stable_partition(bases.begin(), bases.end(), isOfCity) != bases.begin();
}

void MergeFile(const ComPtr<IBaseViewThread>& view, const std::wstring& path) {
    const auto plugins = Ask(view, &IBaseViewThread::get_PluginManager);
    const auto handler = Ask(plugins, &IPluginManager::get_Plugin, L"LUMOLAYERPLUGIN").As<IEventHandler>();
    Tell(handler, &IEventHandler::MergeFile, path);
}

ComPtr<IVesk> MainProgram() {
    ComPtr<IVesk> root;
    ThrowIfFailed(
        CoCreateInstance(CLSID_Vesk, nullptr, CLSCTX_ALL, IVesk::kIid, reinterpret_cast<void**>(root.Receive())));
    return root;
}

void OpenArgument() {
    constexpr std::size_t kFile = 2;
    const std::vector<std::string> arguments = Platform::ProcessArguments();
    if (arguments.size() <= kFile)
        return;

    // The main program has a current folder of its own.
    const std::wstring path = Platform::AskText([&](DWORD size, wchar_t* buffer) {
        return GetFullPathNameW(Platform::FromUtf8(arguments[kFile]).c_str(), size, buffer, nullptr);
    });
    const std::wstring city = CityOfFile(path);
    OpenInProgram(*MainProgram().Get(), path, city);
}

} // namespace

void OpenInProgram(IVesk& root, const std::wstring& path, std::wstring city) {
    Bases bases = KnownBases(root);
    bool isKnown = PutFirst(bases, city);
    if (const std::wstring other = OtherNameOfCity(city); !isKnown && !other.empty())
        isKnown = PutFirst(bases, city = other);

    for (const auto& base : bases)
        if (const auto view = Ask(&root, &IVesk::GetBaseView, base, VARIANT_FALSE, VARIANT_FALSE))
            return MergeFile(view, path);

    if (!city.empty() && !isKnown) {
        MessageBoxW(nullptr, (L"Не найдена база города \"" + city + L'"').c_str(), L"Ошибка открытия файла",
                    MB_OK | MB_ICONERROR);
        return;
    }
    const auto base = isKnown || bases.size() == 1 ? bases.front() : TStartForm().Choose(bases);
    if (base)
        MergeFile(Ask(&root, &IVesk::GetBaseView, base, VARIANT_TRUE, VARIANT_FALSE), path);
}

} // namespace LumoLayer

void SystemStart() {
    Platform::AddTypeLibrary(VeskCore::GetTypeLibrary());
    const HRESULT apartment = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    // Who can't reach the program has no use for an error's number.
    ApiCall(LumoLayer::OpenArgument);
    if (SUCCEEDED(apartment))
        CoUninitialize();
}
