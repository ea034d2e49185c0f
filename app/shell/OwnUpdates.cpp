#include "app/shell/OwnUpdates.h"

#include "app/shell/VeskApp.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"

bool HasOwnUpdates() {
    const VeskUpdateClient* client = VeskApp::Instance().GetUpdateClient();
    const VeskUpdateContext* context = VeskApp::Instance().GetUpdateContext();
    return client && (client->WasPackageInstalled() || (context && context->IsBusy()));
}
