#pragma once

#include "api/idl/Criteria.h"
#include "platform/objects/ComPtr.h"
#include "ui/frame/search/IVeskSearchControl.h"

#include <memory>
#include <optional>
#include <vector>

class DirectoryCollection;
class MapView;

using SearchControls = std::vector<std::shared_ptr<IVeskSearchControl>>;

/// What one search hands to the directories.
struct SearchRequest {
    ComPtr<VeskCore::ICriteriaSet> criteria;
    std::wstring caption = {};
    std::wstring description = {}; ///< XML
};

/// Collects the criteria of the controls, and clears those that offer one but write none. The caption is the title and
/// that of the first control with criteria; the description has the title, the lead text, every control's piece that is
/// well-formed, and each text that was not found. When there is nothing else, the request finds nothing. There is none
/// without a control's caption or such a text, or when the whole is not well-formed.
std::optional<SearchRequest> PrepareQuery(const SearchControls& controls, const std::wstring& title,
                                          const std::wstring& leadText);

/// Runs it as a new step of the history. The callouts of what was shown before close, unless they are pinned.
void RunSearchRequest(MapView& map, DirectoryCollection& directories, const SearchRequest& request);
