#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

#include <functional>
#include <string>
#include <vector>

class OwnDirectory;

/// What plug-ins add to one card of an own directory: the cell controllers that its registered
/// IStdDirectoryCustomControllers make. They are called in their order, and one that fails is passed over.
class CellCustomizers {
public:
    using ContentType = VeskCore::CellAdditionalContentType;
    using RecordSource = std::function<ComPtr<VeskCore::IDataRow>()>;

    /// Asks the directory's controllers now. Neither function is called after this object has ended; `update` has the
    /// card's content made anew.
    CellCustomizers(const OwnDirectory& directory, RecordSource record, std::function<void()> update);
    CellCustomizers(const CellCustomizers&) = delete;
    CellCustomizers& operator=(const CellCustomizers&) = delete;
    /// Detaches, if that is still due.
    ~CellCustomizers();

    void OnAttachToView();
    void OnDetachFromView();

    /// Their additions, joined: below the card's own content, and in its title line.
    std::wstring MakeContent(ContentType type) const;
    std::wstring MakeTitleContent(ContentType type) const;
    /// The card's own pictures, and behind them those of the additions.
    ComPtr<VeskCore::IRasterSet> JoinImages(ContentType type, ComPtr<VeskCore::IRasterSet> own) const;

    /// True when a controller has taken the event.
    bool OnSetCursor(BSTR elementId) const;
    bool OnLink(BSTR link) const;
    bool OnClick(BSTR elementId) const;
    bool HitTest(BSTR elementId, VeskCore::IHitTestFill* tip) const;

    void FillContextMenu(BSTR elementId, VeskCore::IMenu* menu) const;

private:
    class CellInfo;

    template <class Event, class... Arguments>
    bool Offer(Event event, Arguments... arguments) const;

    ComPtr<CellInfo> m_info;
    std::vector<ComPtr<VeskCore::IStdDirectoryCellCustomController>> m_controllers;
};
