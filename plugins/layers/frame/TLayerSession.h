#pragma once

#include "plugins/layers/api/JQCommands.h"
#include "plugins/layers/dialogs/TPropForm.h"
#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

/// One open city's layers with their surroundings: what the parts of the page share.
struct TLayerSession {
    TJQBaseView& View;
    TJQMap& Map;
    ComPtr<TJQCustomPage> Page;
    std::shared_ptr<TKMLParser> Parser;
    std::shared_ptr<TUIDocument> Document;
    std::unique_ptr<TPropForm> PropertyDialog;

    // Each with a separator at its end. The pictures of a part lie in its folder "files".
    std::wstring UserFolder;
    std::wstring ReleaseFolder;

    /// Until the first tree stands. Clicks on the map are left alone.
    bool Loading = true;
    /// The city closes: what is still waiting stops.
    bool Closing = false;
    /// Its callout is being opened by the command that shows an object.
    TUIMapObject* ShownObject = nullptr;
    /// How many objects in the tree have a time span.
    int TimeSpanCount = 0;

    // Closes the callouts of the user's objects, and takes all marks from the map.
    std::function<void()> ClearMapHighlights;
    /// After the number of time spans may have changed.
    std::function<void()> UpdateTimePanel;

    /// Where the object's part of the document lies.
    const std::wstring& FolderOf(const TUIObject& object) const {
        return Document->IsInUserPart(object) ? UserFolder : ReleaseFolder;
    }
};

} // namespace LumoLayer
