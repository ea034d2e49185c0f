#pragma once

#include "directory/org/DirectoryOrg.h"

// The cells above and below the cards of the directory's current start theme, which must exist.

/// Its banner, and the links that page to other themes.
ComPtr<VeskCore::IDirectoryViewCellController> CreateStartThemeHeaderCell(DirectoryOrg& directory);
/// Its rubrics.
ComPtr<VeskCore::IDirectoryViewCellController> CreateStartThemeFooterCell(DirectoryOrg& directory);
