#include "plugins/notes/model/DnsNotes.h"

#include "platform/text/CodePages.h"
#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/NoteTexts.h"

#include <cstdlib>
#include <map>
#include <sstream>
#include <utility>

namespace LumoNotes {
namespace {

void ReadCategories(const char* text, CollectionElement& note) {
    char* end = nullptr;
    for (long category = std::strtol(text, &end, 10); end != text; category = std::strtol(text, &end, 10)) {
        if (category >= 0 && category < Categories::kCount)
            note.AddCategory(static_cast<int>(category));
        text = end;
    }
}

void ReadRecord(const std::string& record, CollectionElement& note) {
    constexpr std::string_view kCategories = "c:", kText = "t: ";
    if (record.starts_with(kCategories)) {
        ReadCategories(record.c_str() + kCategories.size(), note);
    } else if (record.starts_with(kText) && record.size() > kText.size()) {
        std::wstring text = Platform::FromCp1251(record.substr(kText.size()));
        ReplaceAllText(text, L"\\n", L"\n");
        note.SetText(std::move(text));
    }
}

} // namespace

std::vector<CollectionElement> ReadDnsNotes(std::string_view bytes) {
    std::map<int, CollectionElement> notes;
    std::istringstream lines{std::string(bytes)};
    for (std::string line; std::getline(lines, line);) {
        char* rest = nullptr;
        const long number = std::strtol(line.c_str(), &rest, 10);
        const int id = std::in_range<int>(number) ? static_cast<int>(number) : 0;
        if (id == 0 || *rest != '_')
            continue;
        notes[id].SetId(id);
        ReadRecord(rest + 1, notes[id]);
    }

    std::vector<CollectionElement> result;
    for (const auto& [id, note] : notes)
        if (!note.IsEmpty())
            result.push_back(note);
    return result;
}

} // namespace LumoNotes
