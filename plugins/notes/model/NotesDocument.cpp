#include "plugins/notes/model/NotesDocument.h"

#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/TextConversions.h"
#include "plugins/notes/model/XmlElements.h"

#include <map>
#include <sstream>

namespace LumoNotes {
namespace {

/// What a document gives back of a text.
std::wstring AsRead(const std::wstring& text) {
    std::wstring result;
    std::wistringstream words(text);
    for (std::wstring word; words >> word;)
        result += (result.empty() ? L"" : L" ") + word;
    return result;
}

} // namespace

void FillDocument(TiXmlDocument& document, const std::wstring& city, const NotesContent& content) {
    document.LinkEndChild(new TiXmlDeclaration("1.0", "UTF-8", ""));
    TiXmlElement& root = *document.LinkEndChild(new TiXmlElement("DirectoryNotes"))->ToElement();
    AppendText(root, "MapName", Utf16ToUtf8(city));
    content.categories.Save(root);
    for (const CollectionElement& note : content.notes)
        note.Save(AppendElement(root, "Note"));
}

void TakeUpChanges(NotesContent& own, const NotesContent& former, const NotesContent& present) {
    struct Versions {
        CollectionElement former, present;
        bool isHere = false;
    };
    std::map<int, Versions> versions;
    for (const CollectionElement& note : former.notes)
        versions[note.GetId()].former = note;
    for (const CollectionElement& note : present.notes)
        versions[note.GetId()].present = note;

    for (CollectionElement& note : own.notes) {
        Versions& version = versions[note.GetId()];
        version.isHere = true;
        if (note == version.former)
            note = version.present;
    }
    std::erase_if(own.notes, [](const CollectionElement& note) { return note.IsEmpty(); });
    for (const auto& [id, version] : versions)
        if (!version.isHere && version.former.IsEmpty() && !version.present.IsEmpty())
            own.notes.push_back(version.present);
    own.categories.TakeUpChanges(former.categories, present.categories);
}

const TiXmlElement& RootOfCity(const TiXmlDocument& document, const std::wstring& city) {
    const TiXmlElement* root = document.RootElement();
    const TiXmlElement* name = root ? root->FirstChildElement("MapName") : nullptr;
    if (!name)
        throw loadException(L"Не удалось найти в файле заметки. Файл испорчен.");
    const char* text = TextOf(name);
    if (!text || city.empty() || Utf8ToUtf16(text) != AsRead(city))
        throw loadException(L"Не удалось загрузить заметки.\nВыбранный файл не содержит заметок для организаций\n"
                            L"города \"" +
                            city + L"\".");
    return *root;
}

bool IsOfOtherCity(const TiXmlDocument& document, const std::wstring& city) {
    const TiXmlElement* root = document.RootElement();
    const char* name = root ? TextOf(root->FirstChildElement("MapName")) : nullptr;
    return name && Utf8ToUtf16(name) != AsRead(city);
}

} // namespace LumoNotes
