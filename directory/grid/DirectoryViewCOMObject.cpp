#include "directory/grid/DirectoryViewCOMObject.h"

#include "api/util/ApiCall.h"
#include "directory/grid/DirectoryViewGrid.h"

using namespace VeskCore;

namespace {

DirectoryViewCell& RequireCell(const DirectoryViewGrid& grid, IDirectoryViewCell* object) {
    auto* cell = dynamic_cast<DirectoryViewCell*>(object);
    RequireArgument(cell && grid.HasCell(*cell));
    return *cell;
}

} // namespace

HRESULT DirectoryViewCOMObject::EnsureVisible(IDirectoryViewCell* cell) {
    return ApiCall([&] { GetContent().RevealCell(RequireCell(GetContent(), cell)); });
}

HRESULT DirectoryViewCOMObject::OnCellChanged(IDirectoryViewCell* cell) {
    return ApiCall([&] { return RequireCell(GetContent(), cell).Update(); });
}
