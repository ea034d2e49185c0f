#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>
#include <vector>

namespace LumoLayer {

class LongWork;
class TKMLParser;
class TUIDocument;
class TUIGroup;
struct TLayerFile;

/// Reads the content of a document's groups anew, one group at a time.
class GroupReloads {
public:
    explicit GroupReloads(TUIDocument& document) : m_document(document) {}

    // Each group tells its beginning and its end, after which it takes nothing of what is being read for it.
    void Add(TUIGroup& group) { m_groups.push_back(&group); }
    void Remove(const TUIGroup& group);

    void StartGroupTimers();
    /// No group changes until the next start, not even one that is being read.
    void PauseGroupTimers();
    /// From the first start on.
    bool HaveStarted() const { return m_haveStarted; }
    bool ArePaused() const { return m_arePaused; }

    /// Handles messages; the group, and the document's content, may be gone afterwards.
    void ReloadGroup(const std::wstring& source, TUIGroup& group);
    /// Whether a group is being read, and no other can be.
    bool IsReloading() const { return m_reloading != 0; }

private:
    /// Throws when that has become unwanted meanwhile.
    void ReplaceContent(TUIGroup& group, const TLayerFile& file, LongWork& work);

    TUIDocument& m_document;
    std::vector<TUIGroup*> m_groups;
    bool m_haveStarted = false;
    bool m_arePaused = false;
    /// The handle of the one that is being read, or 0.
    ULONG m_reloading = 0;
    std::shared_ptr<TKMLParser> m_parser;
};

} // namespace LumoLayer
