#include "platform/windows/GlobalAtoms.h"

#include "platform/system/Errors.h"

#include <algorithm>
#include <mutex>
#include <vector>

using namespace Platform;

namespace {

constexpr std::size_t kFirstAtom = 0xC000;
constexpr std::size_t kMostAtoms = 0x4000;

struct Entry {
    std::wstring text; ///< Empty while nobody refers to it.
    unsigned references = 0;
};

struct AtomTable {
    std::mutex mutex;
    std::vector<Entry> entries; ///< In the order of their numbers.
};

AtomTable& Table() {
    static auto& table = *new AtomTable; // threads may still run at exit
    return table;
}

/// Null, with the last error set, when nobody refers to the atom. Needs the table's mutex.
Entry* FindEntry(ATOM atom) {
    auto& entries = Table().entries;
    const std::size_t index = atom - kFirstAtom;
    if (atom >= kFirstAtom && index < entries.size() && entries[index].references > 0)
        return &entries[index];
    SetLastError(ERROR_INVALID_HANDLE);
    return nullptr;
}

} // namespace

ATOM GlobalAddAtomW(const wchar_t* text) {
    if (!text || !*text)
        return static_cast<ATOM>(Fail(ERROR_INVALID_PARAMETER));
    const std::lock_guard lock(Table().mutex);
    auto& entries = Table().entries;
    auto entry = std::ranges::find(entries, text, &Entry::text);
    if (entry == entries.end())
        entry = std::ranges::find(entries, 0u, &Entry::references);
    if (entry == entries.end() && entries.size() == kMostAtoms)
        return static_cast<ATOM>(Fail(ERROR_NOT_ENOUGH_MEMORY));
    if (entry == entries.end())
        entry = entries.emplace(entry);
    entry->text = text;
    ++entry->references;
    return static_cast<ATOM>(kFirstAtom + (entry - entries.begin()));
}

ATOM GlobalDeleteAtom(ATOM atom) {
    const std::lock_guard lock(Table().mutex);
    Entry* entry = FindEntry(atom);
    if (!entry)
        return atom;
    if (--entry->references == 0)
        entry->text.clear();
    return 0;
}

std::wstring GlobalGetAtomNameW(ATOM atom) {
    const std::lock_guard lock(Table().mutex);
    const Entry* entry = FindEntry(atom);
    return entry ? entry->text : std::wstring();
}
