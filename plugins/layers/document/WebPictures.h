#pragma once

#include "plugins/layers/document/ObjectValues.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "plugins/shared/api/OnceTimer.h"

#include <map>
#include <set>

namespace LumoLayer {

class TUIDocument;
class TUIObject;

/// Fetches the pictures that layers have on the web, one after the other, while the user works on. Where there is no
/// connection, it tries again and again.
class WebPictures {
public:
    explicit WebPictures(TUIDocument& document) : m_document(document) {}

    /// Gives the object its pictures: those that are known at once, and the others when they have come.
    void Complete(TUIObject& object);
    /// The user has opened a file: he is told once if there are pictures that can't be fetched now.
    void Expect();
    void Stop() { m_timer.Stop(); }

private:
    enum class State { Wanted, Fetched, Unreached, Absent };
    struct Entry {
        State state = State::Wanted;
        bool isForeign = false;
        /// Also without its file while it has not been fetched.
        TKMLPicture picture;
    };
    using Entries = std::map<std::wstring, Entry>;

    const TKMLPicture* Find(const TWebPicture& wanted);
    void Continue(UINT milliseconds);
    void Work();
    void ShowNew();
    void Fetch(const std::wstring& address, Entry& entry);
    void EndRound();

    TUIDocument& m_document;
    /// By their addresses.
    Entries m_entries;
    OnceTimer m_timer;
    bool m_isFetching = false;
    bool m_hasNew = false;
    bool m_isExpected = false;
    /// In this round. Their other pictures wait for the next one.
    std::set<std::string> m_silentHosts;
};

} // namespace LumoLayer
