#include "plugins/notes/model/NotesDocument.h"

#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/TextConversions.h"
#include "plugins/notes/model/XmlElements.h"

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

int FillDocument(TiXmlDocument& document, const std::wstring& city, const Categories& categories,
                 const NotesCollection& notes, bool withMissing) {
    document.LinkEndChild(new TiXmlDeclaration("1.0", "UTF-8", ""));
    TiXmlElement& root = *document.LinkEndChild(new TiXmlElement("DirectoryNotes"))->ToElement();
    AppendText(root, "MapName", Utf16ToUtf8(city));
    categories.Save(root);
    const int count = notes.Save(root);
    if (withMissing)
        notes.SaveMissing(root);
    return count;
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
