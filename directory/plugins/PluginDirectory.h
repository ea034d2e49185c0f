#pragma once

#include "directory/IDirectoryInternal.h"

/// A plug-in's directory as a page calls its own: without a state, and counted as records. Throws for null,
/// and for a directory whose ViewCellFactory is not the program's: there is no other kind of cell than HTML.
ComPtr<Private::IDirectoryInternal> AdaptPluginDirectory(ComPtr<VeskCore::IDirectoryCustom> directory);

/// What a plug-in's directory gives as its ViewCellFactory. It only names the kind; the grid makes the cells.
ComPtr<VeskCore::IDirectoryViewCellFactory> CreateHTMLViewCellFactory();
