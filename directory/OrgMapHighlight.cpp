#include "directory/OrgMapHighlight.h"

#include "directory/org/map/CurrentState.h"

void SetOrgMapHighlight(BaseViewThreadContext& context, bool opened, bool lastOpened) {
    if (const ComPtr<DirectoryOrg> directory = GetDirectoryOrg(context))
        directory->GetCurrentState().SetHighlight(opened, lastOpened);
}
