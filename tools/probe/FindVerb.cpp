#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Conversion.h"
#include "core/text/Utf8.h"
#include "data/format/cell_value.h"
#include "tools/probe/Verb.h"

#include <sstream>
#include <stdexcept>

namespace Probe {
namespace {

std::vector<std::string> KeysOf(const std::optional<std::string>& tableNames) {
    std::vector<std::string> keys;
    if (!tableNames) {
        for (const PlaceKind& kind : PlaceKinds())
            keys.push_back(MakeResultKindKey(kind.table));
        return keys;
    }
    std::istringstream names(*tableNames);
    for (std::string name; std::getline(names, name, ',');)
        if (!FindPlaceKind(keys.emplace_back(MakeResultKindKey(name))))
            throw std::invalid_argument("unknown kind " + name);
    return keys;
}

std::wstring TextOf(const Arguments& arguments) {
    std::string text = arguments.Word(0);
    for (std::size_t index = 1; index < arguments.Words().size(); ++index)
        text += ' ' + arguments.Word(index);
    return AnsiToWide(text);
}

/// Prints a line "score TAB kind TAB row TAB title TAB synonym" for each hit; kinds are named as their tables are.
/// With --suggest only the hits that a suggestion list gets; with --no-forms without other forms of the words.
void PrintHits(const Arguments& arguments, std::ostream& out) {
    const std::wstring text = TextOf(arguments);
    const std::vector<std::string> keys = KeysOf(arguments.Find("--kinds"));
    City city(Utf8ToWide(arguments.City()));
    const auto client = CreateUniSearchClient(city.GetUniSearchData(), keys, !arguments.Has("--no-forms"));
    for (const auto& hit : arguments.Has("--suggest") ? client->SearchWithTableLimit(text) : client->Search(text))
        out << hit.GetMatchScore() << '\t' << hit.GetTable()->GetKey().substr(kResultKindPrefix.size()) << '\t'
            << hit.GetRowId() << '\t' << VeskData::cell_text(hit.GetTitle()) << '\t'
            << VeskData::cell_text(hit.GetSynonym()) << '\n';
}

const Verb kFind("find", "TEXT [--kinds street,org,...] [--suggest] [--no-forms]", PrintHits);

} // namespace
} // namespace Probe
