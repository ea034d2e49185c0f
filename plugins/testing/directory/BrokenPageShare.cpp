#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "plugins/testing/directory/Appearance.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

/// A picture that can't tell its size.
struct Picture final : Object<IRaster> {
    HRESULT get_Size(IDevSize**) override { throw Mishap(); }
    HRESULT get_BitPerPixel(LONG*) override { throw Mishap(); }
    HRESULT Clone(IRaster**) override { throw Mishap(); }
};

/// Two of them, so that their sizes are asked.
struct Pictures final : Object<IRasterBag> {
    HRESULT get_Count(LONG* count) override {
        return ApiResult(count, [] { return 2; });
    }
    HRESULT get_Item(LONG, IRaster** raster) override {
        return ApiResult(raster, [] { return MakeObject<Picture>(); });
    }
    HRESULT Add(IRaster*) override { return E_NOTIMPL; }
};

/// A card that fails at every call but the one for its text.
struct Cell final : Object<IDirectoryViewCellController, IDirectoryHTMLViewCellController,
                           IDirectoryExpandableViewCellController, IDirectoryViewCellControllerProp> {
    HRESULT OnAttach(IDirectoryViewCell*) override { return S_OK; }
    HRESULT OnDetach() override { throw Mishap(); }
    HRESULT get_Flags(LONG*) override { throw Mishap(); }
    HRESULT put_Flags(LONG) override { throw Mishap(); }

    HRESULT MakeContent(BSTR* html) override {
        return ApiResult(html, [] { return L"<p>Больная карточка</p>"; });
    }
    HRESULT get_Images(IRasterSet**) override { throw Mishap(); }
    HRESULT OnSetCursor(BSTR, VARIANT_BOOL*) override { throw Mishap(); }
    HRESULT OnLink(BSTR) override { throw Mishap(); }
    HRESULT OnClick(BSTR) override { throw Mishap(); }
    HRESULT FillContextMenu(BSTR, IMenu*) override { throw Mishap(); }
    HRESULT HitTest(BSTR, IHitTestFill*, VARIANT_BOOL*) override { throw Mishap(); }

    HRESULT get_CanExpand(VARIANT_BOOL*) override { throw Mishap(); }
    HRESULT get_CanCollapse(VARIANT_BOOL*) override { throw Mishap(); }
    HRESULT Expand() override { throw Mishap(); }
    HRESULT Collapse() override { throw Mishap(); }
};

/// Fails after the first.
struct Cursor final : Object<IDirectorySearchCursor> {
    HRESULT Next(IDirectoryViewCellController** cell) override {
        if (!m_cell)
            throw Mishap();
        return ApiResult(cell, [&] { return std::exchange(m_cell, nullptr); });
    }

private:
    ComPtr<Cell> m_cell = MakeObject<Cell>();
};

class Directory final : public WithAppearance<IDirectoryCustom, IDirectoryEx> {
public:
    explicit Directory(const Host& host) : WithAppearance(L"Broken", L"Беда"), m_host(host) {}

    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [] { return MakeObject<Pictures>(); });
    }
    HRESULT get_CanRemove(VARIANT_BOOL*) override { throw Mishap(); }
    HRESULT get_MinWidth(LONG*) override { throw Mishap(); }
    HRESULT get_ViewCellFactory(IDirectoryViewCellFactory** factory) override {
        return m_host.factory->get_DirectoryHTMLViewCellFactory(factory);
    }
    HRESULT Search(ICriteriaSet*, IDirectorySearchCursor** cursor) override {
        return ApiResult(cursor, [] { return MakeObject<Cursor>(); });
    }
    HRESULT SetDirectoryService(IDirectoryService*) override { throw Mishap(); }

private:
    const Host& m_host;
};

class BrokenPageShare final : public Share {
public:
    explicit BrokenPageShare(Host& host) {
        Tell(Ask(host.frame, &IBaseViewFrame::get_DirectoryCollection), &IDirectoryCollection::AddDirectory,
             MakeObject<Directory>(host));
    }
};

const ShareRegistration<BrokenPageShare> registration(L"broken-page");

} // namespace
} // namespace TestPlugin
