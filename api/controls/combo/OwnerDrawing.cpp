#include "api/controls/combo/OwnerDrawing.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "core/log/Log.h"
#include "platform/drawing/Objects.h"
#include "platform/drawing/context/LentContext.h"
#include "platform/objects/Object.h"

using namespace VeskCore;

namespace {

constexpr const wchar_t* kLogChannel = L"VeskXTPControlComboBox";

LONG TranslateState(UINT state) {
    return (state & ODS_DISABLED ? CustomDrawItemStateDisabled : 0) |
           (state & ODS_SELECTED ? CustomDrawItemStateSelected : 0) |
           (state & ODS_FOCUS ? CustomDrawItemStateFocused : 0);
}

class ListBoxItemDrawInfo final : public Object<IListBoxItemDrawInfo> {
public:
    ListBoxItemDrawInfo(const DRAWITEMSTRUCT& item, Variant data) : m_item(item), m_data(std::move(data)) {}

    /// The list box never draws a part of an entry.
    HRESULT get_ItemAction(LONG* action) override {
        return ApiResult(action, [] { return CustomDrawItemActionDrawEntire; });
    }
    HRESULT get_ItemState(LONG* state) override {
        return ApiResult(state, [&] { return TranslateState(m_item.itemState); });
    }
    HRESULT get_WindowHandle(HWND* window) override {
        return ApiResult(window, [&] { return m_item.hwndItem; });
    }
    HRESULT get_WindowDC(HDC* dc) override {
        return ApiResult(dc, [&] { return m_item.hDC; });
    }
    HRESULT get_ItemRect(IDevRect** rect) override {
        return ApiResult(rect, [&] { return VeskUtil::MakeDevRect(m_item.rcItem); });
    }
    HRESULT get_ItemData(VARIANT* data) override {
        return ApiResult(data, [&] { return m_data; });
    }
    HRESULT get_ItemID(LONG* index) override {
        return ApiResult(index, [&] { return m_item.itemID; });
    }

private:
    DRAWITEMSTRUCT m_item;
    Variant m_data;
};

class EditAreaDrawInfo final : public Object<IEditAreaDrawInfo> {
public:
    EditAreaDrawInfo(HDC dc, const RECT& rect, int selection) : m_dc(dc), m_rect(rect), m_selection(selection) {}

    HRESULT get_WindowDC(HDC* dc) override {
        return ApiResult(dc, [&] { return m_dc; });
    }
    HRESULT get_ItemRect(IDevRect** rect) override {
        return ApiResult(rect, [&] { return VeskUtil::MakeDevRect(m_rect); });
    }
    HRESULT get_CurSel(LONG* selection) override {
        return ApiResult(selection, [&] { return m_selection; });
    }

private:
    HDC m_dc;
    RECT m_rect;
    int m_selection;
};

} // namespace

void DrawItemBy(IListBoxItemDrawer& drawer, const DRAWITEMSTRUCT& item, Variant itemData) {
    const HGDIOBJ font = GetCurrentObject(item.hDC, OBJ_FONT);
    const Platform::LentContext canvas(item.hDC);
    SelectObject(item.hDC, font);
    LogFailureOf([&] {
        Tell(ComPtr(&drawer), &IListBoxItemDrawer::DrawItem,
             MakeObject<ListBoxItemDrawInfo>(item, std::move(itemData)));
    });
}

void DrawEditAreaBy(IEditAreaDrawer& drawer, HDC dc, HFONT font, const RECT& rect, int selection) {
    const Platform::LentContext canvas(dc);
    SelectObject(dc, font);
    LogFailureOf([&] {
        Tell(ComPtr(&drawer), &IEditAreaDrawer::DrawEditArea, MakeObject<EditAreaDrawInfo>(dc, rect, selection));
    });
}

void LogFailureOf(const std::function<void()>& call) noexcept try { call(); } catch (const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(kLogChannel) << error.what();
}
