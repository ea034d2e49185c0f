#include "plugins/notes/model/NotesDocument.h"

#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/NotesCollection.h"
#include "plugins/notes/model/TextConversions.h"
#include "plugins/notes/model/XmlElements.h"

#include <algorithm>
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

std::wstring Joined(const std::wstring& one, const std::wstring& other) {
    if (one.find(other) != one.npos)
        return one;
    return other.find(one) != other.npos ? other : one + L'\n' + other;
}

CollectionElement Joined(CollectionElement note, const CollectionElement& other) {
    note.SetText(Joined(note.GetText(), other.GetText()));
    for (const int category : other.GetCategories())
        note.AddCategory(category);
    return note;
}

bool IsKnown(const TiXmlElement& element) {
    constexpr std::string_view kNames[] = {"MapName", "Categories", "Category", "Note", "id",
                                           "comment", "text",       "marker",   "color"};
    return std::ranges::find(kNames, element.ValueStr()) != std::end(kNames);
}

/// The same part of the other element; null when there is none.
TiXmlElement* FindCounterpart(TiXmlElement& parent, const TiXmlElement& element) {
    const auto idOf = [](const TiXmlElement& note) {
        const char* id = TextOf(note.FirstChildElement("id"));
        return id ? ParseNumber(id) : 0;
    };
    TiXmlElement* found = parent.FirstChildElement(element.Value());
    while (found && element.ValueStr() == "Note" && idOf(*found) != idOf(element))
        found = found->NextSiblingElement(element.Value());
    return found;
}

bool IsEmptyNote(const TiXmlElement& element) {
    CollectionElement note;
    note.Load(element);
    return element.ValueStr() == "Note" && note.IsEmpty();
}

void KeepUnknownParts(TiXmlElement& element, const TiXmlElement& from) {
    for (const TiXmlAttribute* attribute = from.FirstAttribute(); attribute; attribute = attribute->Next())
        if (!element.Attribute(attribute->Name()))
            element.SetAttribute(attribute->Name(), attribute->Value());
    for (const TiXmlElement* part = from.FirstChildElement(); part; part = part->NextSiblingElement()) {
        TiXmlElement* const same = FindCounterpart(element, *part);
        if (same && IsKnown(*part))
            KeepUnknownParts(*same, *part);
        else if (!same && (!IsKnown(*part) || IsEmptyNote(*part)))
            element.LinkEndChild(part->Clone());
    }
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
        else if (version.former.IsEmpty())
            note = Joined(std::move(note), version.present);
    }
    std::erase_if(own.notes, [](const CollectionElement& note) { return note.IsEmpty(); });
    for (const auto& [id, version] : versions)
        if (!version.isHere && version.former.IsEmpty() && !version.present.IsEmpty())
            own.notes.push_back(version.present);
    own.categories.TakeUpChanges(former.categories, present.categories);
}

void KeepUnknownParts(TiXmlDocument& document, const TiXmlDocument& from) {
    if (from.RootElement())
        KeepUnknownParts(*document.RootElement(), *from.RootElement());
}

NotesContent ReadContent(const TiXmlDocument& document, const std::wstring& city) {
    const TiXmlElement& root = RootOfCity(document, city);
    NotesContent content{NotesCollection::ReadElements(root), {}};
    content.categories.Load(root);
    return content;
}

const TiXmlElement& RootOfCity(const TiXmlDocument& document, const std::wstring& city) {
    const TiXmlElement* root = document.RootElement();
    const TiXmlElement* name = root ? root->FirstChildElement("MapName") : nullptr;
    if (!name)
        throw loadException(L"Не удалось найти в файле заметки. Файл испорчен.");
    const char* text = TextOf(name);
    if (!text || city.empty() || !IsNameOfCity(text, city))
        throw loadException(L"Не удалось загрузить заметки.\nВыбранный файл не содержит заметок для организаций\n"
                            L"города \"" +
                            city + L"\".");
    return *root;
}

const char* CityIn(const TiXmlDocument& document) {
    const TiXmlElement* root = document.RootElement();
    return root ? TextOf(root->FirstChildElement("MapName")) : nullptr;
}

bool IsNameOfCity(const char* name, const std::wstring& city) {
    return Utf8ToUtf16(name) == AsRead(city);
}

} // namespace LumoNotes
