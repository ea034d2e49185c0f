#include "platform/objects/TypeLibrary.h"

#include "platform/files/Paths.h"
#include "platform/objects/remote/OwnInterfaces.h"
#include "platform/programs/Libraries.h"

#include <cwchar>
#include <dlfcn.h>
#include <filesystem>
#include <link.h>
#include <map>
#include <mutex>

namespace Platform {
namespace {

struct Catalogue {
    std::mutex mutex;
    std::vector<const TypeLibrary*> libraries;
    std::map<IID, const TypeInfo*> byId;
    std::map<std::string, const TypeInfo*, std::less<>> byName;
    std::map<const TypeInfo*, std::string> fullNames;
    std::map<IID, const TypeInfo*> local;

    Catalogue() {
        Add(OwnInterfaces());
        local.emplace(FontInterface().guid, &FontInterface());
    }

    void Add(const TypeLibrary& library) {
        if (std::ranges::count(libraries, &library) != 0)
            return;
        libraries.push_back(&library);
        for (const TypeInfo* type : library.types) {
            fullNames[type] = std::string(library.name) + '.' + type->name;
            if (type->kind == TKIND_INTERFACE || type->kind == TKIND_DISPATCH) {
                byId.emplace(type->guid, type);
                byName.emplace(fullNames[type], type);
            }
        }
    }
};

Catalogue& TheCatalogue() {
    static auto& catalogue = *new Catalogue; // threads may still run at exit
    return catalogue;
}

/// Gives what the function makes of the locked catalogue.
auto WithCatalogue(auto function) {
    const std::lock_guard lock(TheCatalogue().mutex);
    return function(TheCatalogue());
}

const TypeInfo* ValueOrNull(const auto& map, const auto& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}

bool LiesInModule(const TypeLibrary& library, const std::filesystem::path& file) {
    Dl_info symbol{};
    void* module = nullptr;
    if (!dladdr1(&library, &symbol, &module, RTLD_DL_LINKMAP))
        return false;

    const char* name = static_cast<link_map*>(module)->l_name;
    std::error_code missing;
    return std::filesystem::equivalent(*name ? name : "/proc/self/exe", file, missing);
}

/// Cuts the library's number off the path; 1 when there is none.
unsigned long TakeLibraryNumber(std::wstring& path) {
    const std::size_t last = path.find_last_not_of(L"0123456789");
    if (last == path.npos || last + 1 == path.size() || path[last] != L'\\')
        return 1;
    const unsigned long number = std::wcstoul(&path[last + 1], nullptr, 10);
    path.erase(last);
    return number;
}

} // namespace

void AddTypeLibrary(const TypeLibrary& library) {
    WithCatalogue([&](Catalogue& all) { all.Add(library); });
}

bool HasTypeLibrary(HMODULE module) {
    const auto libraries = WithCatalogue([](Catalogue& all) { return all.libraries; });
    return std::ranges::find(libraries, module, ModuleAt) != libraries.end();
}

const TypeInfo* FindInterface(const IID& iid) {
    return WithCatalogue([&](Catalogue& all) { return ValueOrNull(all.byId, iid); });
}

const TypeInfo* FindInterface(std::string_view fullName) {
    return WithCatalogue([&](Catalogue& all) { return ValueOrNull(all.byName, fullName); });
}

void AddLocalInterface(const TypeInfo& type) {
    WithCatalogue([&](Catalogue& all) { all.local.emplace(type.guid, &type); });
}

const TypeInfo* FindDescription(const IID& iid) {
    return WithCatalogue([&](Catalogue& all) {
        const TypeInfo* type = ValueOrNull(all.byId, iid);
        return type ? type : ValueOrNull(all.local, iid);
    });
}

std::string FullName(const TypeInfo& type) {
    return WithCatalogue([&](Catalogue& all) { return all.fullNames.at(&type); });
}

std::vector<const TypeInfo*> KnownInterfaces() {
    return WithCatalogue([](Catalogue& all) {
        std::vector<const TypeInfo*> types;
        for (const auto& [name, type] : all.byName)
            types.push_back(type);
        return types;
    });
}

std::vector<const MemberInfo*> AllMembers(const TypeInfo& type) {
    std::vector<const MemberInfo*> members = type.base ? AllMembers(*type.base) : std::vector<const MemberInfo*>();
    for (const MemberInfo& member : type.members)
        members.push_back(&member);
    return members;
}

const MemberInfo* FindMember(const TypeInfo& type, std::string_view name) {
    for (const MemberInfo* member : AllMembers(type))
        if (member->name == name)
            return member;
    return nullptr;
}

} // namespace Platform

HRESULT LoadTypeLib(const wchar_t* path, const Platform::TypeLibrary** library) {
    using namespace Platform;
    if (!path || !library)
        return E_INVALIDARG;

    std::wstring file = path;
    unsigned long number = TakeLibraryNumber(file);
    for (const TypeLibrary* candidate : WithCatalogue([](Catalogue& all) { return all.libraries; })) {
        if (LiesInModule(*candidate, NativePath(file)) && --number == 0) {
            *library = candidate;
            return S_OK;
        }
    }
    *library = nullptr;
    return TYPE_E_CANTLOADLIBRARY;
}
