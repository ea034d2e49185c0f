#include "api/host/BaseCollection.h"
#include "core/text/Utf8.h"
#include "tools/probe/Verb.h"

#include <filesystem>
#include <stdexcept>

namespace Probe {
namespace {

/// Adds the city to those that the program offers to this user, as opening it would.
void MakeKnown(const Arguments& arguments, std::ostream&) {
    const std::wstring path = Utf8ToWide(std::filesystem::absolute(arguments.City()).string());
    if (!TryFindBase(*GetBaseCollection().Get(), path))
        throw std::runtime_error("not a city's data file");
}

const Verb kKnow("know", "", MakeKnown);

} // namespace
} // namespace Probe
