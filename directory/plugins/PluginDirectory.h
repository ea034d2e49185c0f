#pragma once

#include "directory/IDirectoryInternal.h"

/// A plug-in's directory as a page calls its own: without a state, and counted as records. Throws for null.
ComPtr<Private::IDirectoryInternal> AdaptPluginDirectory(ComPtr<VeskCore::IDirectoryCustom> directory);

/// What a plug-in's directory gives as its ViewCellFactory. All cells are HTML, so the grid makes them itself.
ComPtr<VeskCore::IDirectoryViewCellFactory> CreateHTMLViewCellFactory();
