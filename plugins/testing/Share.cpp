#include "plugins/testing/Share.h"

namespace TestPlugin {

void Host::Note(const std::wstring& event) const {
    WriteToJournal(event);
    if (onNote)
        onNote(event);
}

std::map<std::wstring, ShareMaker>& KnownShares() {
    static std::map<std::wstring, ShareMaker> shares;
    return shares;
}

} // namespace TestPlugin
