#include "directory/plugins/DirectoryCOMObject.h"

#include "api/util/ApiCall.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "platform/objects/Additions.h"

using namespace VeskCore;

namespace {

/// Null for no page, and for one of the other kind.
template <class Interface>
ComPtr<Interface> ObjectOf(const PanePage* page) {
    return page ? page->GetObject().As<Interface>() : nullptr;
}

template <class Interface>
ComPtr<Interface> RequireObjectOf(const PanePage* page) {
    auto object = ObjectOf<Interface>(page);
    if (!object)
        throw Tesvil::exception("page not found");
    return object;
}

} // namespace

PanePage& DirectoryCOMObject::RequirePage(IUnknown* object) const {
    RequireArgument(object);
    PanePage* page = GetContent().FindPage(object);
    RequireArgument(page);
    return *page;
}

template <class Add>
void DirectoryCOMObject::AddFor(IUnknown* object, const Add& add) {
    if (GetContent().FindPage(object))
        throw Tesvil::exception("page already exists");
    Platform::AddForCaller(*this, object, add, [this, object] { GetContent().RemovePage(RequirePage(object)); });
}

HRESULT DirectoryCOMObject::Search(ICriteriaSet* criteria, BSTR caption, BSTR description) {
    return ApiCall([&] {
        RequireArgument(criteria);
        GetContent().GetSearch().Search(
            {criteria, std::wstring(BstrView(caption)), std::wstring(BstrView(description))}, false);
    });
}

HRESULT DirectoryCOMObject::AddDirectory(IDirectory* directory) {
    return ApiCall([&] {
        RequireArgument(QueryAs<IDirectoryCustom>(directory));
        AddFor(directory, [&] { GetContent().AddDirectory(directory); });
    });
}

HRESULT DirectoryCOMObject::RemoveDirectory(IDirectory* directory) {
    return ApiCall([&] {
        auto* page = dynamic_cast<DirectoryPage*>(&RequirePage(directory));
        if (!page || !page->CanSwitchOff())
            RefuseCall(E_FAIL);
        GetContent().RemovePage(*page);
        Platform::NoteRemoval(*this, directory);
    });
}

HRESULT DirectoryCOMObject::get_Directory(BSTR tag, IDirectory** directory) {
    return ApiResult(directory, [&] {
        const std::wstring wanted(RequireText(tag));
        return RequireObjectOf<IDirectory>(GetContent().FindPage(wanted));
    });
}

HRESULT DirectoryCOMObject::get_ActiveDirectory(IDirectory** directory) {
    return ApiResult(directory, [&] { return FalseIfNull(ObjectOf<IDirectory>(GetContent().GetActivePage())); });
}

HRESULT DirectoryCOMObject::put_ActiveDirectory(IDirectory* directory) {
    return ApiCall([&] { GetContent().ActivatePage(RequirePage(directory)); });
}

HRESULT DirectoryCOMObject::get_CurrentSearchCriteria(ICriteriaSet** criteria) {
    return ApiResult(criteria, [&] { return FalseIfNull(GetContent().GetSearch().GetQuery().criteria); });
}

HRESULT DirectoryCOMObject::get_CurrentSearchCaption(BSTR* caption) {
    return ApiResult(caption, [&] { return GetContent().GetSearch().GetQuery().caption; });
}

HRESULT DirectoryCOMObject::get_CurrentSearchDescription(BSTR* description) {
    return ApiResult(description, [&] { return GetContent().GetSearch().GetQuery().description; });
}

HRESULT DirectoryCOMObject::AddPage(ICustomPage* page) {
    return ApiCall([&] {
        RequireArgument(page);
        AddFor(page, [&] { GetContent().AddCustomPage(page); });
    });
}

HRESULT DirectoryCOMObject::RemovePage(ICustomPage* page) {
    return ApiCall([&] {
        PanePage& shown = RequirePage(page);
        VARIANT_BOOL removable = VARIANT_FALSE;
        if (page->get_CanRemove(&removable) != RPC_E_DISCONNECTED && !removable)
            RefuseCall(E_FAIL);
        GetContent().RemovePage(shown);
        Platform::NoteRemoval(*this, page);
    });
}

HRESULT DirectoryCOMObject::get_Page(BSTR tag, ICustomPage** page) {
    return ApiResult(page, [&] {
        const std::wstring wanted(RequireText(tag));
        return RequireObjectOf<ICustomPage>(GetContent().FindPage(wanted));
    });
}

HRESULT DirectoryCOMObject::get_ActivePage(ICustomPage** page) {
    return ApiResult(page, [&] { return FalseIfNull(ObjectOf<ICustomPage>(GetContent().GetActivePage())); });
}

HRESULT DirectoryCOMObject::ActivatePage(ICustomPage* page) {
    return ApiCall([&] { GetContent().ActivatePage(RequirePage(page)); });
}
