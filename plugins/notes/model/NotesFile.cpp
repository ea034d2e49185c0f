#include "plugins/notes/model/NotesFile.h"

#include "platform/files/FileContent.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/text/CodePages.h"
#include "plugins/notes/model/DnsNotes.h"
#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/XmlFiles.h"

namespace LumoNotes {
namespace {

std::wstring NotesFolder() {
    wchar_t folder[MAX_PATH] = {};
    SHGetFolderPathW(nullptr, CSIDL_APPDATA, nullptr, SHGFP_TYPE_CURRENT, folder);
    return folder + std::wstring(*folder ? L"/" : L"") + L"Vesk/DirNotes/";
}

std::wstring FileTitle(const std::wstring& path) {
    const std::wstring name = path.substr(path.find_last_of(L"/\\") + 1);
    return name.substr(0, name.rfind(L'.'));
}

UserFile::Places PlacesOf(const std::wstring& cityFile, const std::wstring& city) {
    return {NamesForCity(NotesFolder(), FileTitle(cityFile), city, L".xml"), {}};
}

/// Of a damaged file only the city's name, if that can be found.
void LoadNameOfCity(const std::wstring& path, TiXmlDocument& document) {
    constexpr std::string_view kStart = "<MapName>", kEnd = "</MapName>";
    const std::string bytes = Platform::ReadFileContent(path).value_or("");
    for (const std::string& text : {bytes, Platform::ToUtf8(Platform::FromUtf16Bytes(bytes))}) {
        const std::size_t start = text.find(kStart), end = text.find(kEnd, start);
        if (end != text.npos && ParseXmlFile("<a>" + text.substr(start, end + kEnd.size() - start) + "</a>", document))
            return;
    }
}

class NotesFormat final : public UserFormat {
public:
    explicit NotesFormat(std::wstring city) : m_city(std::move(city)) {}

    Owner OwnerOf(const std::wstring& path) const override {
        TiXmlDocument document;
        if (!ParseXmlFile(Platform::ReadFileContent(path).value_or(""), document))
            LoadNameOfCity(path, document);
        const char* const name = CityIn(document);
        return !name ? Owner::Unknown : IsNameOfCity(name, m_city) ? Owner::ThisCity : Owner::OtherCity;
    }

    std::optional<LongContent> Join(const std::wstring&, const LongContent& present, const LongContent& former,
                                    const LongContent& own) const override try {
        TiXmlDocument theirs, ours, before, joined;
        ParseXmlFile(present.Bytes(), theirs);
        const NotesContent now = ReadContent(theirs, m_city);
        if (own.Size() == 0)
            return present.Bytes();
        ParseXmlFile(own.Bytes(), ours);
        NotesContent content = ReadContent(ours, m_city);
        const bool isNew = !ParseXmlFile(former.Bytes(), before);
        TakeUpChanges(content, isNew ? NotesContent() : ReadContent(before, m_city), now);
        FillDocument(joined, m_city, content);
        KeepUnknownParts(joined, theirs); // which may have changed them
        KeepUnknownParts(joined, ours);
        return XmlFileContent(joined);
    } catch (const loadException&) {
        return std::nullopt;
    }

private:
    const std::wstring m_city;
};

} // namespace

NotesFile::NotesFile(const std::wstring& cityFile, const std::wstring& city, UserFile::Tell tell)
    : m_city(city), m_file(L"заметки", L"Local\\VeskNotes", PlacesOf(cityFile, city),
                           std::make_shared<NotesFormat>(city), std::move(tell)) {}

NotesContent NotesFile::Load() {
    const UserFile::Opened opened = m_file.Open();
    if (opened.path.empty()) {
        const std::wstring older = NotesFolder() + Platform::FileNameOf(m_city, L".dns");
        return {opened.IsNew() ? ReadDnsNotes(Platform::ReadFileContent(older).value_or(""))
                               : std::vector<CollectionElement>(),
                {}};
    }
    try {
        LoadXmlFile(opened.path, m_loaded);
        return ReadContent(m_loaded, m_city);
    } catch (const loadException&) {
        m_file.Refuse(opened.path);
        return {};
    }
}

SaveResult NotesFile::Save(const NotesContent& own, bool isLastChance) {
    TiXmlDocument document;
    FillDocument(document, m_city, own);
    KeepUnknownParts(document, m_loaded);
    return m_file.Save([&] { return LongContent(XmlFileContent(document)); }, isLastChance);
}

} // namespace LumoNotes
