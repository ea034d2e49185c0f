#pragma once

class BaseViewThreadContext;

/// Whether the buildings of all open cards of organisations stand out on the map, and those of the card that was opened
/// last. Does nothing in a view that has no directory of organisations.
void SetOrgMapHighlight(BaseViewThreadContext& context, bool opened, bool lastOpened);
